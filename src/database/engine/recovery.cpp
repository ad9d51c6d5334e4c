// What can still be read from a file whose trees are lost, and links that lead nowhere.
//
// Both look at every sector of the file and trust nothing but the sector itself.
#include "core/services.h"
#include "database/engine/bytes.h"
#include "database/engine/chains.h"
#include "database/engine/holds.h"
#include "database/engine/sectors.h"
#include "database/engine/storedlayouts.h"

#include <algorithm>
#include <cstring>
#include <map>

namespace {

// Reads the file past the cache, in large pieces as long as the places follow each other.
class Scan {
public:
  explicit Scan(File &file) : file_(file), size_(file.size()), buffer_(1 << 20) {}

  std::uint64_t size() const { return size_; }
  // Null where the file ends or cannot be read. Valid until the next call.
  const std::uint8_t *sector(std::uint64_t place) {
    if (place < begin_ || place + SectorSize > begin_ + filled_) {
      begin_ = place;
      if (file_.read(place, buffer_.data(), buffer_.size(), filled_) != 0) filled_ = readable(place);
    }
    return place + SectorSize <= begin_ + filled_ ? &buffer_[place - begin_] : nullptr;
  }

private:
  // Some sector of the piece is bad: take this one alone.
  std::size_t readable(std::uint64_t place) {
    std::size_t size;
    return file_.read(place, buffer_.data(), SectorSize, size) == 0 ? size : 0;
  }

  File &file_;
  const std::uint64_t size_;
  std::vector<std::uint8_t> buffer_;
  std::uint64_t begin_ = 0;
  std::size_t filled_ = 0;
};

// The data of the version that begins there, with zeros where the chain was cut. False when a part of it was
// overwritten since.
bool ReadStrictly(File &file, Sector first, std::vector<std::uint8_t> &data) {
  SectorData sector;
  std::ranges::fill(data, 0);
  for (std::size_t done = 0, place = 1; done < data.size() && !EndsChain(first); place++) {
    std::size_t size;
    if (first % SectorSize != 0 || file.read(first, sector.data(), SectorSize, size) != 0 || size < SectorSize)
      return false;
    const VersionPiece piece = VersionPieceIn(sector.data(), place == 1);
    if (piece.place != static_cast<std::int16_t>(place)) return false;
    const std::size_t bytes = std::min<std::size_t>(piece.room, data.size() - done);
    std::copy_n(piece.data, bytes, data.begin() + static_cast<std::ptrdiff_t>(done));
    done += bytes;
    first = piece.next;
  }
  return true;
}

bool IsPossible(const VersionHead &head) {
  return (head.kind == BlockVersion || head.kind == RecordVersion) && head.length >= 0 && head.length <= LargestVersion;
}

// Old versions lie as they did when they were stored. What the file last told of that is a version like all others.
class VersionsOfToday {
public:
  explicit VersionsOfToday(Scan &scan, File &file) {
    std::int32_t latest = 0;
    std::vector<std::uint8_t> data;
    for (std::uint64_t place = SectorSize; place < scan.size(); place += SectorSize) {
      const std::uint8_t *sector = scan.sector(place);
      if (!sector || !BeginsVersion(sector)) continue;
      const VersionHead head = VersionHeadIn(sector);
      if (head.kind != BlockVersion || head.number != LayoutsBlock || !IsPossible(head) || head.seqnr < latest)
        continue;
      data.resize(head.length);
      if (!ReadStrictly(file, static_cast<Sector>(place), data)) continue;
      auto told = StoredLayouts::read({reinterpret_cast<const char *>(data.data()), data.size()});
      if (!told) continue;
      stored_ = std::move(*told);
      latest = head.seqnr;
    }
    for (Layout &layout : AllLayouts(TheLanguage())) now_.emplace(std::pair(layout.isBlock, layout.number), layout);
  }

  void bring(const VersionHead &head, std::vector<std::uint8_t> &data) const {
    const bool isBlock = head.kind == BlockVersion;
    const StoredLayout *stored = stored_.ofAnyVersion(isBlock, head.number, head.seqnr, data);
    const auto now = now_.find({isBlock, head.number});
    if (stored && now != now_.end() && !(stored->layout == now->second) && HasPlacesOf(now->second, stored->layout))
      data = Widened(data, stored->layout, now->second);
  }

private:
  StoredLayouts stored_ = StoredLayouts::first();
  std::map<std::pair<bool, std::int16_t>, Layout> now_;
};

// A node has its length where a sector of a version has its place in the chain and data. A later sector of a version
// that looks like one comes to no harm: either mark ends a chain for those who read it.
bool IsNode(const std::uint8_t *sector) {
  constexpr std::int32_t lengths[] = {8, 416, 488, 500, PlainRoom};
  return std::ranges::count(lengths, Get32(sector + 4)) > 0;
}

} // namespace

void D4RawRecover(const std::function<bool(BlockNumber number, bool isBlock)> &wanted,
                  const std::function<void(const StoredVersion &)> &found,
                  const std::function<bool(std::int64_t place, std::int64_t size)> &progress) {
  if (!D4DatabaseIsOpen()) return;
  Scan scan(DatabaseFile());
  const VersionsOfToday versions(scan, DatabaseFile());
  std::vector<std::uint8_t> data;
  for (std::uint64_t place = SectorSize; place < scan.size(); place += SectorSize) {
    const auto goesOn = [&] {
      return progress(static_cast<std::int64_t>(place), static_cast<std::int64_t>(scan.size()));
    };
    if (place % (1 << 20) == 0 && !goesOn()) return; // keys and free room may stretch far
    const std::uint8_t *sector = scan.sector(place);
    if (!sector || !BeginsVersion(sector)) continue;
    const VersionHead head = VersionHeadIn(sector);
    const bool isBlock = head.kind == BlockVersion;
    if (!IsPossible(head)) continue;
    if (!goesOn()) return;
    if (!wanted(head.number, isBlock)) continue;
    data.resize(head.length);
    if (!ReadStrictly(DatabaseFile(), static_cast<Sector>(place), data)) continue;
    versions.bring(head, data);
    found({isBlock, head.number, head.compnr, head.seqnr, data.data(), static_cast<std::int32_t>(data.size())});
  }
}

int D4CutLostLinks(bool cut, const std::function<bool(std::int64_t place, std::int64_t size)> &progress) {
  int lost = 0;
  const auto work = [&] {
    File &file = DatabaseFile();
    Scan scan(file);
    for (std::uint64_t place = SectorSize; place < scan.size(); place += SectorSize) {
      if (!progress(static_cast<std::int64_t>(place), static_cast<std::int64_t>(scan.size()))) break;
      const std::uint8_t *found = scan.sector(place);
      if (!found || EndsChain(GetSector(found)) || GetSector(found) < scan.size()) continue;
      lost++;
      if (!cut) continue;
      SectorData sector;
      std::memcpy(sector.data(), found, SectorSize);
      PutSector(&sector[0], IsNode(found) ? NoSector : EndOfVersion);
      CheckDisk(file.write(place, sector.data(), SectorSize));
    }
    CheckDisk(file.sync());
    EmptyCache();
  };
  if (InHold())
    M4ErrorLogged("D4CutLostLinks holdCnt != 0"); // its changes are not in the file yet
  else
    Look(work);
  return lost;
}

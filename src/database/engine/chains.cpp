#include "database/engine/chains.h"

#include "database/engine/bytes.h"
#include "database/engine/engine.h"
#include "database/engine/failure.h"
#include "database/engine/sectors.h"

#include <algorithm>
#include <cstring>
#include <limits>

// ---- plain items ---------------------------------------------------------------------------------------------
// A node of a tree or list is a "plain item". Its first sector begins with the position of the next sector and the
// length of the data, the others only with the position of the next sector.

constexpr std::int32_t FirstPlainData = 8, FurtherPlainData = 4;

const std::uint8_t *ReadPlain(Sector first, std::int32_t size, std::uint8_t *buffer) {
  if (size <= PlainRoom) return ReadSector(first) + FirstPlainData;
  std::int32_t begin = FirstPlainData;
  for (std::int32_t done = 0; done < size; begin = FurtherPlainData) {
    const std::uint8_t *sector = ReadSector(first);
    const std::int32_t piece = std::min<std::int32_t>(size - done, SectorSize - begin);
    std::memcpy(buffer + done, sector + begin, piece);
    done += piece;
    first = GetSector(sector);
  }
  return buffer;
}

std::uint8_t *ChangePlain(Sector &sector) { return ChangeSector(sector) + FirstPlainData; }

Sector StorePlain(const std::uint8_t *data, std::int32_t size) {
  const Sector first = TakeSector();
  Sector here = first;
  std::int32_t begin = FirstPlainData;
  for (std::int32_t done = 0;; begin = FurtherPlainData) {
    const std::int32_t piece = std::min<std::int32_t>(size - done, SectorSize - begin);
    const Sector next = done + piece < size ? TakeSector() : NoSector;
    std::uint8_t *sector = FillSector(here);
    PutSector(sector, next);
    if (begin == FirstPlainData) Put32(sector + 4, size);
    std::memcpy(sector + begin, data + done, piece);
    done += piece;
    if (next == NoSector) return first;
    here = next;
  }
}

void ReleasePlain(Sector first, std::int32_t size) {
  for (std::int32_t begin = FirstPlainData; size > 0; begin = FurtherPlainData) {
    size -= static_cast<std::int32_t>(SectorSize) - begin;
    const Sector next = size > 0 ? GetSector(ReadSector(first)) : NoSector;
    ReleaseSector(first);
    first = next;
  }
}

// ---- versions of records and blocks ----------------------------------------------------------------------------
// A "version" is a stored copy of a record, in one or more sectors. The sectors of a version are numbered from 1. Each
// begins with the position of the next sector and with its own number. In sector 1, the fields of VersionHead follow.
// The rest is data.

constexpr std::int32_t FirstVersionData = 20, FurtherVersionData = 6;

bool BeginsVersion(const std::uint8_t *sector) { return GetSector(sector) != NoSector && Get16(sector + 4) == 1; }

VersionHead VersionHeadIn(const std::uint8_t *sector) {
  return {Get32(sector + 6), Get16(sector + 10), Get16(sector + 12), Get32(sector + 14), Get16(sector + 18)};
}

VersionPiece VersionPieceIn(const std::uint8_t *sector, bool first) {
  const std::int32_t begin = first ? FirstVersionData : FurtherVersionData;
  return {GetSector(sector), Get16(sector + 4), sector + begin, static_cast<std::int32_t>(SectorSize) - begin};
}

// Writes the first `kept` bytes of the data into new sectors. The last of these leads to the sector `rest`, which
// already has the remaining data.
static Sector StoreSectors(VersionKind kind, std::int16_t number, const std::vector<std::uint8_t> &data,
                           std::int32_t seqnr, Sector (*take)(), std::int32_t kept, Sector rest) {
  DbHeader &header = Header();
  const auto size = static_cast<std::int32_t>(data.size());
  if (!seqnr) seqnr = header.lastSeqnr + 1;
  header.lastSeqnr = std::max(header.lastSeqnr, seqnr);

  const Sector first = take();
  Sector here = first;
  std::int32_t begin = FirstVersionData, done = 0;
  for (std::int16_t place = 1;; place++, begin = FurtherVersionData) {
    const std::int32_t piece = std::min<std::int32_t>(kept - done, SectorSize - begin);
    const Sector next = done + piece < kept ? take() : rest;
    std::uint8_t *sector = FillSector(here);
    PutSector(sector, next);
    Put16(sector + 4, place);
    if (place == 1) {
      Put32(sector + 6, size);
      Put16(sector + 10, kind);
      Put16(sector + 12, number);
      Put32(sector + 14, seqnr);
      Put16(sector + 18, compnr);
    }
    std::copy_n(data.begin() + done, piece, sector + begin);
    done += piece;
    if (next == rest) return first;
    here = next;
  }
}

static void CheckRoom(const std::vector<std::uint8_t> &data) {
  if (data.size() > LargestVersion) throw Failure{Failure::refused, "The record is too large for the database"};
  if (!RoomFor(static_cast<std::int64_t>(data.size())) ||
      Header().lastSeqnr == std::numeric_limits<std::int32_t>::max())
    throw Failure{Failure::refused, "The database file is full"};
}

Sector StoreVersion(VersionKind kind, std::int16_t number, const std::vector<std::uint8_t> &data, std::int32_t seqnr) {
  CheckRoom(data);
  return StoreSectors(kind, number, data, seqnr, TakeDataSector, static_cast<std::int32_t>(data.size()), EndOfVersion);
}

static const std::uint8_t *ReadFirst(Sector first, std::int32_t wanted) {
  const std::uint8_t *sector = ReadData(first, wanted);
  const std::int32_t length = VersionHeadIn(sector).length;
  if (!BeginsVersion(sector) || length < 0 || length > LargestVersion) Damaged("A record is damaged");
  return sector;
}

VersionHead ReadVersionHead(Sector first) { return VersionHeadIn(ReadFirst(first, 0)); }

VersionHead ReadVersion(Sector first, std::vector<std::uint8_t> &data, std::int32_t most) {
  // Reads ahead: this record is probably as long as the last one, which is still in `data`.
  const std::uint8_t *sector = ReadFirst(first, std::min(static_cast<std::int32_t>(data.size()), most));
  const VersionHead head = VersionHeadIn(sector);
  const std::int32_t size = std::min(head.length, most);
  data.resize(size);
  // The repair of a damaged file may have cut off the end of the record. That part is read as zeros.
  for (std::int32_t done = 0, place = 1;; place++) {
    const VersionPiece piece = VersionPieceIn(sector, place == 1);
    if (piece.place != place) Damaged("A record is damaged");
    const std::int32_t bytes = std::min(piece.room, size - done);
    std::copy_n(piece.data, bytes, data.begin() + done);
    done += bytes;
    if (EndsChain(piece.next)) std::fill(data.begin() + done, data.end(), 0);
    if (done >= size || EndsChain(piece.next)) return head;
    sector = ReadData(piece.next, size - done);
  }
}

void ReleaseVersion(Sector first) {
  std::int32_t left = ReadVersionHead(first).length;
  for (std::int32_t place = 1; !EndsChain(first); place++) {
    const VersionPiece piece = VersionPieceIn(ReadData(first, std::max(left, 0)), place == 1);
    if (piece.place != place || left < 0) Damaged("A record is damaged");
    left -= piece.room;
    ReleaseSector(first);
    first = piece.next;
  }
}

Sector ReplaceVersion(Sector before, VersionKind kind, std::int16_t number, const std::vector<std::uint8_t> &data,
                      std::int32_t seqnr) {
  CheckRoom(data);
  static std::vector<std::uint8_t> replaced;
  const VersionHead head = ReadVersion(before, replaced);
  std::vector<Sector> sectors;
  std::vector<std::int32_t> ends; // for each sector: where its part of `data` ends
  for (Sector sector = before; !EndsChain(sector);) {
    const VersionPiece piece = VersionPieceIn(ReadData(sector, 0), sectors.empty());
    const std::int32_t begin = ends.empty() ? 0 : ends.back();
    if (piece.place != std::ssize(sectors) + 1 || begin > head.length) Damaged("A record is damaged");
    ends.push_back(begin + piece.room);
    sectors.push_back(sector);
    sector = piece.next;
  }
  std::size_t changed = sectors.size(); // how many sectors at the beginning have to be written again
  const bool isWhole = ends.back() >= head.length;
  const auto isSame = [&](std::size_t i) {
    const auto begin = ends[i - 1], end = std::min(ends[i], head.length);
    return std::equal(data.begin() + begin, data.begin() + end, replaced.begin() + begin);
  };
  if (isWhole && data.size() == replaced.size())
    while (changed > 1 && isSame(changed - 1)) changed--;
  // Records that were stored lately often change again. They go to other sectors than records that seldom change.
  constexpr std::int32_t young = 2000;
  const auto take = Header().lastSeqnr - head.seqnr < young ? TakeSector : TakeDataSector;
  const bool keeps = changed < sectors.size();
  const Sector first =
      StoreSectors(kind, number, data, seqnr, take, keeps ? ends[changed - 1] : static_cast<std::int32_t>(data.size()),
                   keeps ? sectors[changed] : EndOfVersion);
  for (std::size_t i = 0; i < changed; i++) ReleaseSector(sectors[i]);
  return first;
}

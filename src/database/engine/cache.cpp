#include "database/engine/cache.h"

#include "database/engine/failure.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

namespace {

std::uint32_t Sum(const std::uint8_t *sector) {
  std::array<std::uint64_t, SectorSize / 8> words;
  std::memcpy(words.data(), sector, SectorSize);
  std::uint64_t sum = 0;
  for (const std::uint64_t word : words) sum += word;
  return static_cast<std::uint32_t>(sum ^ sum >> 32);
}

} // namespace

void CheckDisk(int error) {
  if (error == 0) return;
  if (error == ENOSPC || error == EDQUOT || error == EFBIG) throw Failure{Failure::full, "The disk is full"};
  throw Failure{Failure::disk, "Filesystem error " + std::to_string(error)};
}

SectorCache::SectorCache(File &file, std::size_t bytes)
    : file_(file), memory_(new std::uint8_t[bytes]), pages_(bytes / pageSize) {}

std::size_t SectorCache::find(Sector sector) {
  const std::uint32_t number = sector / pageSize;
  if (number >= where_.size()) where_.resize(std::max<std::size_t>(number + 1, where_.size() * 2), nowhere);
  if (where_[number] == nowhere) {
    const std::size_t page = pagesInUse_ < pages_.size() ? pagesInUse_++ : giveUpOne();
    pages_[page] = {.number = number};
    where_[number] = static_cast<std::int32_t>(page);
  }
  const std::size_t page = where_[number];
  pages_[page].used = true;
  return page;
}

// Goes round and takes the first page that nobody used since the last round.
std::size_t SectorCache::giveUpOne() {
  while (pages_[hand_].used) {
    pages_[hand_].used = false;
    hand_ = (hand_ + 1) % pages_.size();
  }
  if (pages_[hand_].changed) writeBack();
  const std::size_t page = hand_;
  hand_ = (hand_ + 1) % pages_.size();
  where_[pages_[page].number] = nowhere;
  return page;
}

// Fills in the sectors that the page does not know; those it knows may be newer than the file.
void SectorCache::load(std::size_t index) {
  Page &page = pages_[index];
  std::array<std::uint8_t, pageSize> content;
  const std::uint64_t place = std::uint64_t(page.number) * pageSize;
  std::size_t size;
  CheckDisk(file_.read(place, content.data(), pageSize, size));
  for (std::uint32_t i = 0; i < size / SectorSize; i++) {
    if (page.known & 1 << i) continue;
    std::uint8_t *sector = data(index, i * SectorSize);
    std::memcpy(sector, &content[i * SectorSize], SectorSize);
    page.sums[i] = Sum(sector);
    page.known |= 1 << i;
  }
}

const std::uint8_t *SectorCache::checked(std::size_t page, Sector sector) {
  const std::uint8_t *content = data(page, sector);
  if (Sum(content) != pages_[page].sums[sector / SectorSize % sectorsInPage])
    throw Failure{Failure::disk, "Memory checksum problem"};
  return content;
}

const std::uint8_t *SectorCache::read(Sector sector) {
  const std::size_t page = find(sector);
  const int bit = 1 << sector / SectorSize % sectorsInPage;
  if (!(pages_[page].known & bit)) {
    load(page);
    if (!(pages_[page].known & bit)) Damaged("D4SectorRead DiskPtr outside logical file");
  }
  return checked(page, sector);
}

void SectorCache::write(Sector sector, const SectorData &content) {
  const std::size_t index = find(sector);
  const std::uint32_t place = sector / SectorSize % sectorsInPage;
  Page &page = pages_[index];
  std::memcpy(data(index, sector), content.data(), SectorSize);
  page.sums[place] = Sum(content.data());
  if (!page.changed) changed_.push_back(index);
  page.known |= 1 << place;
  page.changed |= 1 << place;
}

void SectorCache::forget(Sector sector) {
  const std::uint32_t number = sector / pageSize;
  if (number >= where_.size() || where_[number] == nowhere) return;
  Page &page = pages_[where_[number]];
  const int bit = 1 << sector / SectorSize % sectorsInPage;
  page.known &= ~bit;
  page.changed &= ~bit;
}

// What lies side by side goes out in one write. After a failure the cache is of no use any more.
void SectorCache::writeBack() {
  std::ranges::sort(changed_, {}, [&](std::size_t page) { return pages_[page].number; });

  constexpr std::size_t largestWrite = 1 << 20;
  std::vector<std::uint8_t> run;
  std::uint64_t begin = 0;
  const auto writeRun = [&] {
    if (!run.empty()) CheckDisk(file_.write(begin, run.data(), run.size()));
    run.clear();
  };
  for (const std::size_t index : changed_) {
    Page &page = pages_[index];
    for (std::uint32_t i = 0; i < sectorsInPage; i++) {
      if (!(page.changed & 1 << i)) continue;
      const std::uint64_t place = std::uint64_t(page.number) * pageSize + i * SectorSize;
      if (place != begin + run.size() || run.size() >= largestWrite) {
        writeRun();
        begin = place;
      }
      const std::uint8_t *content = checked(index, i * SectorSize);
      run.insert(run.end(), content, content + SectorSize);
    }
    page.changed = 0;
  }
  writeRun();
  changed_.clear();
}

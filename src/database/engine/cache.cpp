#include "database/engine/cache.h"

#include "database/engine/failure.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <new>
#include <span>
#include <sys/mman.h>
#include <utility>

namespace {

// The checksum of a sector. It is calculated at every read, so it has to be fast: four sums are added side by side.
std::uint32_t Sum(const std::uint8_t *sector) {
  typedef std::uint64_t Pair __attribute__((vector_size(16)));
  Pair a{}, b{}, c{}, d{};
  for (const std::uint8_t *end = sector + SectorSize; sector < end; sector += 4 * sizeof(Pair)) {
    const auto *words = reinterpret_cast<const Pair *>(sector); // the cache is aligned for this type
    a += words[0], b += words[1], c += words[2], d += words[3];
  }
  a = (a ^ b << 1) + (c ^ d << 1);
  const std::uint64_t sum = a[0] + a[1] * 31;
  return static_cast<std::uint32_t>(sum ^ sum >> 32);
}

} // namespace

void CheckDisk(int error) {
  if (error == 0) return;
  if (error == ENOSPC || error == EDQUOT || error == EFBIG) throw Failure{Failure::refused, "The disk is full"};
  throw Failure{Failure::disk, "Filesystem error " + std::to_string(error)};
}

void CheckRead(int error, std::uint64_t place) {
  if (error)
    throw Failure{Failure::disk, "Filesystem error " + std::to_string(error) +
                                     ": the company's file cannot be read at byte " + std::to_string(place) + " (" +
                                     std::strerror(error) + ")"};
}

// ---- memory ----------------------------------------------------------------------------------------------------

constexpr std::size_t LargePage = 2 << 20; // large pages of the system's memory have 2 MB

// Reserves addresses for a cache that can grow to `wanted` bytes. If the system refuses to reserve so many, reserves
// only `enough` bytes.
SectorCache::Reserved::Reserved(std::size_t wanted, std::size_t enough) {
  for (size_ = wanted;; size_ = enough) {
    mapped_ =
        mmap(nullptr, size_ + LargePage, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (mapped_ != MAP_FAILED) break;
    if (size_ == enough) throw std::bad_alloc();
  }
  const auto place = reinterpret_cast<std::uintptr_t>(mapped_);
  begin_ = static_cast<std::uint8_t *>(mapped_) + (LargePage - place % LargePage) % LargePage;
  madvise(begin_, size_, MADV_HUGEPAGE); // large pages halve the time of a walk through many records
}

SectorCache::Reserved::~Reserved() { munmap(mapped_, size_ + LargePage); }

void SectorCache::Reserved::giveBack(std::size_t from) { madvise(begin_ + from, size_ - from, MADV_DONTNEED); }

// ---- pages -----------------------------------------------------------------------------------------------------

SectorCache::SectorCache(File &file, std::size_t bytes, std::size_t mostBytes)
    : file_(file), memory_(mostBytes, bytes), usualPages_(bytes / pageSize), pages_(usualPages_) {}

std::size_t SectorCache::find(Sector sector) {
  const std::uint32_t number = sector / pageSize;
  if (number >= where_.size()) where_.resize(std::max<std::size_t>(number + 1, where_.size() * 2), nowhere);
  if (where_[number] == nowhere) {
    const std::size_t page = takePage();
    pages_[page] = {.number = number};
    where_[number] = static_cast<std::int32_t>(page);
  }
  const std::size_t page = where_[number];
  pages_[page].used = true;
  return page;
}

// Returns a page of the cache that can be used for other sectors: a free one or, if there is none, one that was not
// used lately.
std::size_t SectorCache::takePage() {
  if (!passedOn_.empty()) {
    const std::size_t page = passedOn_.back();
    passedOn_.pop_back();
    return page;
  }
  if (pagesInUse_ < pages_.size()) return pagesInUse_++;
  // Looks for a page to reuse. Changed pages must be written to the file first, so they are skipped until they fill
  // half of the cache.
  const bool isFullOfChanges = changedPages_ > pages_.size() / 2;
  while (pages_[hand_].used || (pages_[hand_].changed && !isFullOfChanges)) {
    pages_[hand_].used = false;
    hand_ = (hand_ + 1) % pages_.size();
  }
  // As long as the cache may grow, it gets new pages instead of writing changes to the file.
  if (pages_[hand_].changed && pages_.size() < memory_.size() / pageSize) {
    pages_.resize(pages_.size() + LargePage / pageSize);
    return pagesInUse_++;
  }
  if (pages_[hand_].changed) writeBack();
  const std::size_t page = hand_;
  hand_ = (hand_ + 1) % pages_.size();
  where_[pages_[page].number] = nowhere;
  return page;
}

// Reads only this sector, not its whole page: copying takes most of the time of a read.
void SectorCache::load(std::size_t page, Sector sector) {
  std::size_t size;
  CheckRead(file_.read(sector, data(page, sector), SectorSize, size), sector);
  if (size < SectorSize) Damaged("D4SectorRead DiskPtr outside logical file");
  const int bit = 1 << sector / SectorSize % sectorsInPage;
  pages_[page].known |= bit;
  pages_[page].summed &= ~bit;
}

const std::uint8_t *SectorCache::checked(std::size_t index, Sector sector) {
  Page &page = pages_[index];
  const std::uint32_t place = sector / SectorSize % sectorsInPage;
  const std::uint8_t *content = data(index, sector);
  const std::uint32_t sum = Sum(content);
  if (page.summed & 1 << place) {
    if (sum != page.sums[place]) throw Failure{Failure::disk, "Memory checksum problem"};
  } else {
    page.sums[place] = sum;
    page.summed |= 1 << place;
  }
  return content;
}

const std::uint8_t *SectorCache::read(Sector sector) {
  const std::size_t page = find(sector);
  const int bit = 1 << sector / SectorSize % sectorsInPage;
  if (!(pages_[page].known & bit)) load(page, sector);
  return pages_[page].changed & bit ? data(page, sector) : checked(page, sector);
}

void SectorCache::expect(Sector sector) {
  const std::uint32_t number = sector / pageSize;
  if (number >= where_.size() || where_[number] == nowhere) return file_.expect(sector, SectorSize);
  Prefetch(&pages_[where_[number]], sizeof(Page));
  Prefetch(data(where_[number], sector), SectorSize);
}

std::uint8_t *SectorCache::change(Sector sector) {
  const std::size_t index = find(sector);
  Page &page = pages_[index];
  const int bit = 1 << sector / SectorSize % sectorsInPage;
  // Reads the sector again if it is no longer in the cache.
  if (!(page.known & bit)) load(index, sector);
  if (!page.changed) changed_.push_back(index), changedPages_++;
  page.known |= bit;
  page.changed |= bit;
  page.summed &= ~bit;
  return data(index, sector);
}

std::uint8_t *SectorCache::fill(Sector sector) {
  pages_[find(sector)].known |= 1 << sector / SectorSize % sectorsInPage;
  return static_cast<std::uint8_t *>(std::memset(change(sector), 0, SectorSize));
}

void SectorCache::forget(Sector sector) {
  const std::uint32_t number = sector / pageSize;
  if (number >= where_.size() || where_[number] == nowhere) return;
  Page &page = pages_[where_[number]];
  const int bit = 1 << sector / SectorSize % sectorsInPage;
  page.known &= ~bit;
  if (page.changed == bit) changedPages_--;
  page.changed &= ~bit;
}

// Writes the changed sectors of the pages. Neighbouring sectors are written in one piece. If this fails, the caller has
// to empty the cache: some sectors are no longer marked as changed, but were not written.
void SectorCache::write(const std::vector<std::size_t> &pages) {
  // The most bytes in one write, as larger writes are not faster. `largestJoined` is for sectors that lie apart in
  // memory, and first have to be copied into one buffer.
  constexpr std::size_t largestWrite = 1 << 20, largestJoined = 64 << 10;
  std::uint64_t begin = 0;
  std::size_t size = 0;
  // The sectors to write. Those that lie side by side in memory are merged into one span.
  std::vector<std::span<const std::uint8_t>> parts;
  const auto writeRun = [&] {
    if (parts.size() > 1) {
      run_.clear();
      for (const auto &part : parts) run_.insert(run_.end(), part.begin(), part.end());
      parts = {run_};
    }
    if (size > 0) CheckDisk(file_.write(begin, parts[0].data(), size));
    parts.clear();
    size = 0;
  };
  for (const std::size_t index : pages) {
    Page &page = pages_[index];
    for (std::uint32_t i = 0; i < sectorsInPage; i++) {
      if (!(page.changed & 1 << i)) continue;
      const std::uint64_t place = std::uint64_t(page.number) * pageSize + i * SectorSize;
      const std::uint8_t *content = data(index, i * SectorSize);
      const bool goesOn = !parts.empty() && std::to_address(parts.back().end()) == content;
      if (place != begin + size || size >= (goesOn && parts.size() == 1 ? largestWrite : largestJoined)) {
        writeRun();
        begin = place;
      }
      if (!parts.empty() && goesOn)
        parts.back() = {parts.back().data(), parts.back().size() + SectorSize};
      else
        parts.emplace_back(content, SectorSize);
      size += SectorSize;
    }
    if (std::exchange(page.changed, 0)) changedPages_--;
  }
  writeRun();
}

void SectorCache::writeBack() {
  std::erase_if(changed_, [&](std::size_t page) { return !pages_[page].changed; });
  std::ranges::sort(changed_, {}, [&](std::size_t page) { return pages_[page].number; });
  write(changed_);
  changed_.clear();
}

void SectorCache::shrink() {
  if (pages_.size() == usualPages_) return;
  for (std::size_t page = usualPages_; page < pagesInUse_; page++) {
    std::int32_t &place = where_[pages_[page].number];
    if (place == static_cast<std::int32_t>(page)) place = nowhere;
  }
  std::erase_if(passedOn_, [&](std::size_t page) { return page >= usualPages_; });
  pages_.resize(usualPages_);
  pagesInUse_ = usualPages_;
  hand_ = 0;
  memory_.giveBack(usualPages_ * pageSize);
}

void SectorCache::passOn(Sector from, Sector to) {
  std::vector<std::size_t> pages;
  const std::size_t end = std::min<std::size_t>(to / pageSize, where_.size());
  for (std::size_t number = (std::size_t(from) + pageSize - 1) / pageSize; number < end; number++)
    if (where_[number] != nowhere) pages.push_back(std::exchange(where_[number], nowhere));
  write(pages);
  passedOn_.insert(passedOn_.end(), pages.rbegin(), pages.rend());
}

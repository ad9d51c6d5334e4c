// The sectors of the file that are in memory, among them those that were changed and not yet written.
//
// They lie in pages of eight. A sector that is as in the file gets a sum when it is first read. The sum is checked
// whenever it is read again, also to be changed, so that what a stray pointer did to it in the hours that it lay here
// does not slip into the books.
//
// A large change needs more room than all the reading: it goes back to the same nodes of indexes again and again. So the
// cache grows while it is full of what was changed, instead of writing it out each time, until the commit.
#pragma once

#include "database/engine/file.h"

#include <array>
#include <vector>

using Sector = std::uint32_t; // a sector is named by its place in the file, a multiple of its size
constexpr std::uint32_t SectorSize = 512;
using SectorData = std::array<std::uint8_t, SectorSize>;

class SectorCache {
public:
  static constexpr std::uint32_t sectorsInPage = 8, pageSize = sectorsInPage * SectorSize;

  SectorCache(File &file, std::size_t bytes, std::size_t mostBytes); // which it may grow to

  // The answers are valid until the next call.
  const std::uint8_t *read(Sector sector);
  std::uint8_t *change(Sector sector); // one that was read before, to write into
  std::uint8_t *fill(Sector sector);   // the same, but all zeros
  void forget(Sector sector);          // its content means nothing any more
  void writeBack();                    // everything changed, in the order of the file
  void shrink();                       // to its usual size, once everything is written
  void expect(Sector sector);          // it is read soon; earlier answers stay valid
  // Writes the pages that lie wholly between the two and gives them up. Addresses in other pages stay valid.
  void passOn(Sector from, Sector to);

private:
  static constexpr std::int32_t nowhere = -1;

  // Addresses, to which the system gives memory as they are used.
  class Reserved {
  public:
    Reserved(std::size_t wanted, std::size_t enough);
    ~Reserved();
    Reserved(const Reserved &) = delete;

    std::uint8_t *begin() const { return begin_; }
    std::size_t size() const { return size_; }
    void giveBack(std::size_t from);

  private:
    void *mapped_;
    std::uint8_t *begin_;
    std::size_t size_;
  };

  struct Page {
    std::uint32_t number = 0;
    std::uint8_t known = 0, changed = 0, summed = 0; // a bit for each sector
    bool used = false;                               // since the search for a page to give up last passed
    std::array<std::uint32_t, sectorsInPage> sums{};
  };

  std::size_t find(Sector sector); // its page, which may not know the sector yet
  std::size_t takePage();
  void write(const std::vector<std::size_t> &pages); // what is changed in them
  void load(std::size_t page, Sector sector);
  std::uint8_t *data(std::size_t page, Sector sector) { return memory_.begin() + page * pageSize + sector % pageSize; }
  const std::uint8_t *checked(std::size_t page, Sector sector);

  File &file_;
  Reserved memory_;
  const std::size_t usualPages_;
  std::vector<Page> pages_;
  std::size_t pagesInUse_ = 0, changedPages_ = 0, hand_ = 0;
  std::vector<std::size_t> passedOn_; // free again
  std::vector<std::uint8_t> run_;     // sectors side by side, on their way to the file
  std::vector<std::size_t> changed_;  // a page may stand here twice, or have been forgotten since
  std::vector<std::int32_t> where_;   // by page number of the file: the place in pages_
};

// The sectors of the file that are in memory, among them changed ones that are not written yet.
//
// They lie in pages of eight sectors. An unchanged sector gets a checksum when it is first read, which is compared at
// every later read. So the program notices if a faulty pointer has overwritten the sector in memory, and does not write
// the wrong bytes to the file.
//
// A large import changes the same sectors again and again. So while the cache is full of changed sectors, it grows
// instead of writing them to the file each time. After the commit it shrinks.
#pragma once

#include "database/engine/file.h"

#include <array>
#include <vector>

using Sector = std::uint32_t; // a sector is named by its byte position in the file, a multiple of SectorSize
constexpr std::uint32_t SectorSize = 512;
using SectorData = std::array<std::uint8_t, SectorSize>;

class SectorCache {
public:
  static constexpr std::uint32_t sectorsInPage = 8, pageSize = sectorsInPage * SectorSize;

  SectorCache(File &file, std::size_t bytes, std::size_t mostBytes); // the cache may grow to `mostBytes`

  // Returned addresses are valid until the next call.
  const std::uint8_t *read(Sector sector);
  std::uint8_t *change(Sector sector); // returns the sector to write into; it must have been read before
  std::uint8_t *fill(Sector sector);   // returns the sector to write into, filled with zeros
  void forget(Sector sector);          // for a sector that was freed: its changes need not be written
  void writeBack();                    // writes all changed sectors, in the order of the file
  void shrink();                       // back to the usual size; call writeBack before
  void expect(Sector sector);          // call this some time before read(), to make read() faster
  // Writes the changes of all pages between `from` and `to`, and removes these pages from the cache. Addresses in other
  // pages stay valid.
  void passOn(Sector from, Sector to);

private:
  static constexpr std::int32_t nowhere = -1;

  // Reserves addresses for the largest cache. The system gives them memory only when they are used.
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
    std::uint8_t known = 0, changed = 0, summed = 0; // a bit for each sector: in memory, to be written, has a checksum
    bool used = false;                               // used lately, so takePage reuses other pages first
    std::array<std::uint32_t, sectorsInPage> sums{};
  };

  std::size_t find(Sector sector); // returns the page for the sector; this does not read the sector
  std::size_t takePage();
  void write(const std::vector<std::size_t> &pages); // writes the changed sectors of these pages
  void load(std::size_t page, Sector sector);
  std::uint8_t *data(std::size_t page, Sector sector) { return memory_.begin() + page * pageSize + sector % pageSize; }
  const std::uint8_t *checked(std::size_t page, Sector sector);

  File &file_;
  Reserved memory_;
  const std::size_t usualPages_;
  std::vector<Page> pages_;
  std::size_t pagesInUse_ = 0, changedPages_ = 0, hand_ = 0;
  std::vector<std::size_t> passedOn_; // pages that were used and are free again
  std::vector<std::uint8_t> run_;     // memory in which separate sectors are joined, to be written in one piece
  std::vector<std::size_t> changed_;  // pages to write; some may be listed twice, or be written already
  std::vector<std::int32_t> where_;   // for each page of the file: its index in pages_, or `nowhere`
};

/*
 * Walks a database file from its header, and gathers its contents and the contradictions it meets
 * on the way. check() goes through the free lists, the segment tree, the indexes, the records and
 * the queues in that order, and each walk claims its sectors through use(). The segment tree fills
 * firsts_, where the later walks look up the sector of a segment number. The indexes fill plain_,
 * which keeps their own segments from being read as records. Sectors that are still unclaimed at
 * the end are lost.
 */
#include "engine/filecheck.h"

#include <bit>
#include <cstring>

namespace {

// Good for one check() only: claims and counts pile up, and the content is moved out at the end.
// It keeps a view of the file and a reference to the key lengths, so both must outlive it.
class Checker {
public:
  Checker(std::string_view file, const std::map<std::string, int> &keyLengths)
      : file_(file), foreign_(file.at(0) != 1), keyLengths_(keyLengths) {}

  FileContent check() {
    // use() compares with end_ and writes to uses_, so both must be set before the first walk.
    end_ = get32(2 + 24);
    uses_.resize(end_ / 512);
    if (get32(2 + 36) != 3233) fault("version");
    freeList(get32(2), "free list");
    freeList(get32(2 + 28), "list of held sectors");
    segments(get32(2 + 8), get32(2 + 4), 0);
    if (firsts_.size() != get32(2 + 16)) fault("number of segments");
    // The header may give a higher number than the tree has, but not a lower one.
    if (!firsts_.empty() && firsts_.rbegin()->first > std::int32_t(get32(2 + 12))) fault("highest segment");
    masterList(get32(2 + 20));
    for (const auto &[number, first] : firsts_)
      if (!content_.segments.contains(number) && !plain_.contains(number)) version(number, first);
    for (int queue = 0; queue < 11; queue++) this->queue(get32(48 + 4 + queue * 4));
    if (content_.queueEntries != std::int32_t(get32(48 + 48))) fault("number of entries in queues");
    // Must come after all walks. It starts at 512 because the header takes the first sector.
    for (std::uint32_t sector = 512; sector < end_; sector += 512)
      if (uses_[sector / 512].empty()) fault("lost sector " + std::to_string(sector));
    return std::move(content_);
  }

private:
  static constexpr std::uint32_t none = 0xFFFFFFFF;

  void fault(std::string text) { content_.faults.push_back(std::move(text)); }

  // A place beyond the file gives 0. The copy through memcpy is needed because places need not be
  // aligned.
  std::uint16_t get16(std::uint64_t place) const {
    std::uint16_t number = 0;
    if (place + 2 <= file_.size()) std::memcpy(&number, &file_[place], 2);
    return foreign_ ? __builtin_bswap16(number) : number;
  }
  std::uint32_t get32(std::uint64_t place) const {
    std::uint32_t number = 0;
    if (place + 4 <= file_.size()) std::memcpy(&number, &file_[place], 4);
    return foreign_ ? __builtin_bswap32(number) : number;
  }

  // Notes what the sector is used for. False when the caller must not read on there: the sector is outside the file, or
  // was already used for something else.
  bool use(std::uint32_t sector, const std::string &what) {
    if (sector % 512 != 0 || sector < 512 || sector >= end_) {
      fault(what + " outside the file: " + std::to_string(sector));
      return false;
    }
    std::string &before = uses_[sector / 512];
    if (!before.empty()) fault(std::to_string(sector) + " is " + before + " and " + what);
    const bool first = before.empty();
    // The latest use replaces the earlier one, so a third use is reported against the second.
    before = what;
    return first;
  }

  void freeList(std::uint32_t node, const std::string &what) {
    // A list that runs in a circle ends too, because use() refuses a node that it has seen before.
    for (; node != none && use(node, "node of " + what); node = get32(node + 12)) {
      const int count = get16(node + 8);
      for (int i = 0; i < count; i++) use(get32(node + 16 + i * 4), "on the " + what);
      content_.freeSectors += count;
    }
  }

  void segments(std::uint32_t node, int levels, std::int32_t lowest) {
    if (!use(node, "segment tree")) return;
    const int count = get16(node + 8);
    std::int32_t last = lowest - 1;
    for (int i = 0; i < count; i++) {
      const std::uint32_t sector = get32(node + 12 + i * 8);
      const auto number = static_cast<std::int32_t>(get32(node + 12 + i * 8 + 4));
      // Numbers must rise, and a lower node must begin with the number its parent gives for it:
      // below an entry for 40, `last` starts at 39, so 40 passes and 41 is a fault. With `lowest`
      // 0, as at the root, any first number from 0 on will do.
      if (number <= last || (i == 0 && lowest && number != lowest)) fault("order of segments");
      last = number;
      if (levels > 1)
        segments(sector, levels - 1, number);
      else
        firsts_[number] = sector;
    }
  }

  std::uint32_t plainSegment(std::int32_t number, const std::string &what) {
    if (!firsts_.contains(number)) {
      fault(what + " has no segment");
      return none;
    }
    // Noted even if the sector turns out to be unusable, so that check() does not read the segment
    // as a record as well.
    plain_[number] = what;
    return use(firsts_[number], what) ? firsts_[number] : none;
  }

  // The nodes of this list are linked by segment number, not by sector, so each step goes through
  // firsts_.
  void masterList(std::int32_t segment) {
    while (segment != -1) {
      const std::uint32_t node = plainSegment(segment, "list of indexes");
      if (node == none) return;
      for (int i = 0; i < get16(node + 8); i++) {
        // An entry takes 68 bytes: a length byte, the name, and at 64 the segment number of the
        // index's head.
        const std::uint64_t entry = node + 16 + i * 68;
        const std::string name(&file_[entry + 1], static_cast<std::uint8_t>(file_[entry]));
        const std::uint32_t head = plainSegment(get32(entry + 64), "head of " + name);
        if (head == none) continue;
        std::vector<std::int32_t> &ids = content_.indexes[name];
        const int keyLength = keyLengths_.contains(name) ? keyLengths_.at(name) : 4;
        const std::uint32_t total = index(get32(head + 12), get32(head + 8), keyLength, name, ids);
        if (total != ids.size()) fault("number of records in " + name);
      }
      segment = get32(node + 12);
    }
  }

  // Returns the number of records below the node and appends their ids in index order. After an
  // unusable sector it returns 0, so one broken sector can also cause faults about counts further
  // up.
  std::uint32_t index(std::uint32_t node, int levels, int keyLength, const std::string &name,
                      std::vector<std::int32_t> &ids) {
    std::string data;
    // A node has room for at least three entries, so long keys need more sectors. With keys of 202
    // bytes it takes 8 + 3 * 214 = 650 bytes: 504 from the first sector and the rest from a
    // second, which gives 508.
    const int size = std::max(504, 8 + 3 * (keyLength + 12));
    for (std::uint32_t sector = node; int(data.size()) < size; sector = get32(sector)) {
      if (!use(sector, "index " + name)) return 0;
      data += file_.substr(sector + (data.empty() ? 8 : 4), data.empty() ? 504 : 508);
    }
    const auto number = [&](int place) {
      std::uint32_t number;
      std::memcpy(&number, &data[place], 4);
      return foreign_ ? __builtin_bswap32(number) : number;
    };
    std::uint16_t count;
    std::memcpy(&count, data.data(), 2);
    if (foreign_) count = __builtin_bswap16(count);
    if (levels == 1 && name == "Blocks") content_.nodeSizes.push_back(count);
    std::uint32_t total = 0;
    for (int i = 0; i < count; i++) {
      const int entry = 8 + i * (keyLength + 12);
      std::uint32_t records = 1;
      const std::size_t before = ids.size();
      if (levels == 1)
        ids.push_back(number(entry + 8));
      else
        records = index(number(entry), levels - 1, keyLength, name, ids);
      // An upper entry repeats the id of the first record below it. In a leaf this compares the id
      // with itself.
      if (ids.size() > before && ids[before] != std::int32_t(number(entry + 8))) fault("first record below " + name);
      if (records != number(entry + 4)) fault("records below an entry of " + name);
      total += records;
    }
    if (total != number(4)) fault("records below a node of " + name);
    return total;
  }

  // Joins the chain of sectors of one record. The first sector gives 492 bytes and each later one
  // 506, so 600 bytes take two sectors, and the 998 bytes read are cut to 600.
  void version(std::int32_t number, std::uint32_t sector) {
    const std::uint32_t length = get32(sector + 6);
    std::string data;
    int place = 1;
    for (; sector < none - 1; sector = get32(sector), place++) {
      if (!use(sector, "segment " + std::to_string(number))) return;
      if (get16(sector + 4) != place) fault("places of segment " + std::to_string(number));
      data += file_.substr(sector + (place == 1 ? 20 : 6), 512 - (place == 1 ? 20 : 6));
    }
    // Only the mark one below `none` ends a chain properly; `none` itself stops the loop but is a
    // fault.
    if (sector != none - 1 || data.size() < length) fault("end of segment " + std::to_string(number));
    data.resize(length);
    content_.segments[number] = data;
  }

  void queue(std::uint32_t node) {
    for (; node != none && use(node, "queue"); node = get32(node + 12)) content_.queueEntries += get16(node + 8);
  }

  std::string_view file_;
  bool foreign_;
  const std::map<std::string, int> &keyLengths_;
  std::uint32_t end_ = 0;
  std::vector<std::string> uses_; // what each sector is used for, by sector number
  std::map<std::int32_t, std::uint32_t> firsts_;
  std::map<std::int32_t, std::string> plain_;
  FileContent content_;
};

} // namespace

FileContent CheckFile(std::string_view file, const std::map<std::string, int> &keyLengths) {
  // The constructor reads the first byte and check() the header, so a shorter file must stop here.
  if (file.size() < 512) return {.faults = {"no headers"}};
  return Checker(file, keyLengths).check();
}

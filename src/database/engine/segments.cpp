#include "database/engine/segments.h"

#include "database/engine/bytes.h"
#include "database/engine/chains.h"
#include "database/engine/failure.h"
#include "database/engine/sectors.h"

#include <cstring>
#include <limits>

namespace {

constexpr int MostLevels = 50;

// A node: the count, then {sector, number} in order of the numbers. In a leaf that is the first sector of a
// segment, above it a node below and the lowest number in it.
struct Node {
  static constexpr std::int32_t size = 500, most = 62;

  std::array<std::uint8_t, size> bytes{};

  Node() = default;
  explicit Node(Sector sector) { std::memcpy(bytes.data(), ReadPlain(sector, size, nullptr), size); }

  int count() const { return Get16(&bytes[0]); }
  std::uint8_t *entry(int index) { return &bytes[4 + index * 8]; }
  std::int32_t number(int index) { return Get32(entry(index) + 4); }
  void setSector(int index, Sector sector) { PutSector(entry(index), sector); }
  void setNumber(int index, std::int32_t number) { Put32(entry(index) + 4, number); }
  void append(Sector sector, std::int32_t number) {
    const int index = count();
    Put16(&bytes[0], static_cast<std::int16_t>(index + 1));
    setSector(index, sector);
    setNumber(index, number);
  }
  void remove(int index) {
    const int last = count() - 1;
    std::memmove(entry(index), entry(index + 1), (last - index) * 8);
    std::memset(entry(last), 0, 8);
    Put16(&bytes[0], static_cast<std::int16_t>(last));
  }
};

// The way from the root to an entry of a leaf.
struct Path {
  struct Step {
    Sector node;
    int entry;
  };
  std::array<Step, MostLevels> steps;
  int levels = Header().segmentLevels;

  Path() {
    if (levels < 1 || levels > MostLevels) Damaged("The tree of segments is damaged");
  }
  Step &leaf() { return steps[levels - 1]; }
};

// Follows the last entries that are not above the number. The answer is the first sector of the segment.
Sector Descend(std::int32_t number, Path &path) {
  Sector sector = Header().segmentRoot;
  for (int level = 0;; level++) {
    const std::uint8_t *node = ReadPlain(sector, Node::size, nullptr);
    const std::uint8_t *entries = node + 4;
    const int count = Get16(node);
    if (count < 0 || count > Node::most) Damaged("FindSegment oldfirst incorrect");
    int low = 0, high = count; // the first entry above the number lies between
    while (low < high) {
      const int middle = (low + high) / 2;
      if (Get32(entries + middle * 8 + 4) <= number)
        low = middle + 1;
      else
        high = middle;
    }
    const int entry = low > 0 ? low - 1 : 0;
    path.steps[level] = {sector, entry};
    if (count == 0) return NoSector;
    sector = GetSector(entries + entry * 8);
    if (level == path.levels - 1) return Get32(entries + entry * 8 + 4) == number ? sector : NoSector;
  }
}

// Lets the nodes above `level` point to where a node now lies, up to one that stays in its place.
void Lead(Path &path, int level, Sector sector) {
  while (sector != path.steps[level].node) {
    if (level == 0) {
      Header().segmentRoot = sector;
      return;
    }
    level--;
    const auto [parent, entry] = path.steps[level];
    Node node(parent);
    node.setSector(entry, sector);
    sector = RewritePlain(parent, node.bytes.data(), Node::size);
  }
}

} // namespace

void MakeSegments() { Header().segmentRoot = StorePlain(Node().bytes.data(), Node::size); }

Sector FindSegment(std::int32_t number) {
  if (number <= 0 || number > Header().lastSegment) return NoSector;
  Path path;
  return Descend(number, path);
}

std::int32_t AddSegment(Sector first) {
  DbHeader &header = Header();
  if (header.lastSegment == std::numeric_limits<std::int32_t>::max())
    throw Failure{Failure::full, "The database file is full"};
  const std::int32_t number = ++header.lastSegment;
  header.segments++;

  Path path;
  Descend(number, path);
  Sector added = first;
  for (int level = path.levels - 1; level >= 0; level--) {
    const Sector sector = path.steps[level].node;
    Node node(sector);
    if (node.count() < Node::most) {
      node.append(added, number);
      Lead(path, level, RewritePlain(sector, node.bytes.data(), Node::size));
      return number;
    }
    // Full: a new node begins beside it, which the one above has to know.
    Node beside;
    beside.append(added, number);
    added = StorePlain(beside.bytes.data(), Node::size);
  }
  if (path.levels == MostLevels) throw Failure{Failure::full, "Fatal DB max nodeLevels reached "};
  Node root;
  root.append(header.segmentRoot, Node(header.segmentRoot).number(0));
  root.append(added, number);
  header.segmentRoot = StorePlain(root.bytes.data(), Node::size);
  header.segmentLevels++;
  return number;
}

void MoveSegment(std::int32_t number, Sector first) {
  Path path;
  if (Descend(number, path) == NoSector) Damaged("Strange D4SegmentUpdate non existing block");
  const auto [sector, entry] = path.leaf();
  Node node(sector);
  node.setSector(entry, first);
  Lead(path, path.levels - 1, RewritePlain(sector, node.bytes.data(), Node::size));
}

void RemoveSegment(std::int32_t number) {
  Path path;
  if (Descend(number, path) == NoSector) Damaged("D4SegmentRelease non existing block");
  Header().segments--;
  // Empty nodes go, except the root. Where the first entry went, the node above learns the new lowest number.
  for (int level = path.levels - 1;; level--) {
    const auto [sector, entry] = path.steps[level];
    Node node(sector);
    node.remove(entry);
    if (node.count() == 0 && level > 0) {
      ReleasePlain(sector, Node::size);
      continue;
    }
    Sector moved = RewritePlain(sector, node.bytes.data(), Node::size);
    std::int32_t lowest = entry == 0 && node.count() > 0 ? node.number(0) : 0;
    for (; lowest && level > 0; level--) {
      const auto [parent, place] = path.steps[level - 1];
      Node above(parent);
      above.setSector(place, moved);
      above.setNumber(place, lowest);
      moved = RewritePlain(parent, above.bytes.data(), Node::size);
      if (place > 0) lowest = 0;
    }
    Lead(path, level, moved);
    return;
  }
}

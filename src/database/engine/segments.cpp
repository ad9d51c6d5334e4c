#include "database/engine/segments.h"

#include "database/engine/bytes.h"
#include "database/engine/chains.h"
#include "database/engine/failure.h"
#include "database/engine/sectors.h"

#include <cstring>
#include <limits>

namespace {

constexpr int MostLevels = 50;

// A node of the tree has a count, and as many entries {sector, number}, sorted by `number`:
//   in a leaf       the first sector of a record, and its number
//   in other nodes  a node one level below, and the lowest number in it
struct Node {
  static constexpr std::int32_t size = 500, most = 62;

  std::uint8_t *bytes;

  int count() const { return Get16(bytes); }
  std::uint8_t *entry(int index) const { return bytes + 4 + index * 8; }
  std::int32_t number(int index) const { return Get32(entry(index) + 4); }
  void set(int index, Sector sector, std::int32_t number) const {
    PutSector(entry(index), sector);
    Put32(entry(index) + 4, number);
  }
  void append(Sector sector, std::int32_t number) const {
    const int index = count();
    Put16(bytes, static_cast<std::int16_t>(index + 1));
    set(index, sector, number);
  }
  void remove(int index) const {
    const int last = count() - 1;
    std::memmove(entry(index), entry(index + 1), (last - index) * 8);
    set(last, 0, 0);
    Put16(bytes, static_cast<std::int16_t>(last));
  }
};

Node Change(Sector &sector) { return {ChangePlain(sector)}; }
Sector MakeNode() {
  constexpr std::array<std::uint8_t, Node::size> empty{};
  return StorePlain(empty.data(), Node::size);
}
int CountIn(Sector sector) { return Get16(ReadPlain(sector, Node::size)); }

// The nodes from the root to a leaf, and the entry that was chosen in each.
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

// Finds the last entry that is not above `number`, or the first entry if all are above.
int LastNotAbove(std::int32_t number, const std::uint8_t *entries, int count) {
  int low = 0, high = count; // the first entry above `number` lies between these
  while (low < high) {
    const int middle = (low + high) / 2;
    if (Get32(entries + middle * 8 + 4) <= number)
      low = middle + 1;
    else
      high = middle;
  }
  return low > 0 ? low - 1 : 0;
}

// Finds the entry with this number, and the nodes that lead to it. Returns the first sector of the record, or NoSector
// if there is none.
Sector Descend(std::int32_t number, Path &path) {
  Sector sector = Header().segmentRoot;
  // Each node must begin with the number that the node above has for it. Otherwise the file is damaged.
  std::int32_t lowest = 0;
  for (int level = 0;; level++) {
    const std::uint8_t *node = ReadPlain(sector, Node::size);
    const std::uint8_t *entries = node + 4;
    const int count = Get16(node);
    if (count < (path.levels > 1 ? 1 : 0) || count > Node::most || (level > 0 && Get32(entries + 4) != lowest))
      Damaged("FindSegment oldfirst incorrect");
    const int entry = LastNotAbove(number, entries, count);
    path.steps[level] = {sector, entry};
    if (count == 0) return NoSector;
    // If the last search ended in the leaf before this one, the caller is probably reading record after record. So the
    // next leaf is loaded ahead.
    if (entry > 0 && entry < count - 1 && GetSector(entries + (entry - 1) * 8) == State().segmentHints.leaf)
      ExpectSector(GetSector(entries + (entry + 1) * 8));
    sector = GetSector(entries + entry * 8);
    lowest = Get32(entries + entry * 8 + 4);
    if (level == path.levels - 1) return lowest == number ? sector : NoSector;
  }
}

Sector DescendToChange(std::int32_t number, Path &path) {
  State().segmentHints.leaf = NoSector;
  State().segmentHints.placeOf(number) = {};
  return Descend(number, path);
}

// Called when a changed node has got a new sector. Corrects the entry for it in the node above. That changes the node
// above, too, so the loop goes up until a node keeps its sector.
void Lead(Path &path, int level, Sector sector) {
  while (sector != path.steps[level].node) {
    if (level == 0) {
      Header().segmentRoot = sector;
      return;
    }
    level--;
    Sector parent = path.steps[level].node;
    PutSector(Change(parent).entry(path.steps[level].entry), sector);
    sector = parent;
  }
}

} // namespace

void MakeSegments() { Header().segmentRoot = MakeNode(); }

Sector FindSegment(std::int32_t number) {
  if (number <= 0 || number > Header().lastSegment) return NoSector;
  SegmentHints &hints = State().segmentHints;
  SegmentHints::Place &known = hints.placeOf(number);
  if (known.number == number) return known.first;
  if (hints.leaf != NoSector) {
    const std::uint8_t *node = ReadPlain(hints.leaf, Node::size), *entries = node + 4;
    const std::uint8_t *entry = entries + LastNotAbove(number, entries, Get16(node)) * 8;
    if (Get32(entry + 4) == number) {
      known = {number, GetSector(entry)};
      return known.first;
    }
  }
  Path path;
  const Sector first = Descend(number, path);
  if (first == NoSector) return NoSector;
  hints.leaf = path.leaf().node;
  known = {number, first};
  return first;
}

// Calls `use` for all records, settings and indexes below this node of the tree.
static void VisitNode(Sector sector, int levels, std::int32_t &last,
                      const std::function<void(std::int32_t number, Sector first)> &use) {
  std::array<std::uint8_t, Node::size> bytes;
  std::copy_n(ReadPlain(sector, Node::size), bytes.size(), bytes.begin());
  const Node node{bytes.data()};
  if (node.count() < 0 || node.count() > Node::most) Damaged("The tree of segments is damaged");
  for (int i = 0; i < node.count(); i++) {
    if (node.number(i) <= last || node.number(i) > Header().lastSegment) Damaged("The tree of segments is damaged");
    if (levels > 1) {
      VisitNode(GetSector(node.entry(i)), levels - 1, last, use);
    } else {
      last = node.number(i);
      use(last, GetSector(node.entry(i)));
    }
  }
}

void ForEachSegment(const std::function<void(std::int32_t number, Sector first)> &use) {
  std::int32_t last = 0;
  VisitNode(Header().segmentRoot, Path().levels, last, use);
}

void ExpectSegment(std::int32_t number, std::int32_t size) {
  if (const Sector first = FindSegment(number); first != NoSector) ExpectData(first, size);
}

std::int32_t AddSegment(Sector first) {
  DbHeader &header = Header();
  if (header.lastSegment == std::numeric_limits<std::int32_t>::max())
    throw Failure{Failure::refused, "The database file is full"};
  const std::int32_t number = ++header.lastSegment;
  header.segments++;

  Path path;
  DescendToChange(number, path);
  Sector added = first;
  for (int level = path.levels - 1; level >= 0; level--) {
    Sector sector = path.steps[level].node;
    if (CountIn(sector) < Node::most) {
      Change(sector).append(added, number);
      Lead(path, level, sector);
      return number;
    }
    // The node is full. The entry goes into a new node, which then needs an entry in the node above.
    Sector beside = MakeNode();
    Change(beside).append(added, number);
    added = beside;
  }
  if (path.levels == MostLevels) throw Failure{Failure::refused, "Fatal DB max nodeLevels reached "};
  const std::int32_t lowest = Get32(ReadPlain(header.segmentRoot, Node::size) + 8);
  Sector root = MakeNode();
  const Node node = Change(root);
  node.append(header.segmentRoot, lowest);
  node.append(added, number);
  header.segmentRoot = root;
  header.segmentLevels++;
  return number;
}

void MoveSegment(std::int32_t number, Sector first) {
  Path path;
  if (DescendToChange(number, path) == NoSector) Damaged("Strange D4SegmentUpdate non existing block");
  Sector leaf = path.leaf().node;
  PutSector(Change(leaf).entry(path.leaf().entry), first);
  Lead(path, path.levels - 1, leaf);
}

void RemoveSegment(std::int32_t number) {
  Path path;
  if (DescendToChange(number, path) == NoSector) Damaged("D4SegmentRelease non existing block");
  Header().segments--;
  // Frees the nodes that become empty, except the root.
  int level = path.levels - 1;
  for (; level > 0 && CountIn(path.steps[level].node) == 1; level--) ReleasePlain(path.steps[level].node, Node::size);
  auto [sector, entry] = path.steps[level];
  Node node = Change(sector);
  node.remove(entry);
  // The node above has a copy of the first number in this node. If that number was removed, corrects the copy.
  for (; entry == 0 && node.count() > 0 && level > 0; level--) {
    const std::int32_t lowest = node.number(0);
    const Sector below = sector;
    sector = path.steps[level - 1].node;
    entry = path.steps[level - 1].entry;
    node = Change(sector);
    node.set(entry, below, lowest);
  }
  Lead(path, level, sector);
}

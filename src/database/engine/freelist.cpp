/*
 * Keeps the stack in memory and mirrors it in nodes, where node i holds the entries from i * 124
 * on. unchanged_ drops when stored entries are popped or the bottom of the stack moves, and it
 * decides how many nodes can stay. To save, outdatedNodes() has to run first: nodesNeeded() and
 * store() count on nodes_ holding only the kept nodes.
 */
#include "database/engine/freelist.h"

#include "database/engine/bytes.h"
#include "database/engine/failure.h"
#include "database/engine/sectors.h"

#include <algorithm>

// The list of free sectors is stored in parts of up to 124 entries, each in a sector of its own. These are the
// positions of the fields in such a sector.
constexpr int LengthAt = 4, CountAt = 8, NextAt = 12, EntriesAt = 16, NodeSize = 504;

Sector FreeList::pop() {
  const Sector sector = sectors_.back();
  sectors_.pop_back();
  // A later push may put another sector at this position, so the stored entry no longer counts.
  unchanged_ = std::min(unchanged_, sectors_.size());
  return sector;
}

std::vector<Sector> FreeList::takeOldest(std::size_t count) {
  const auto end = sectors_.begin() + static_cast<std::ptrdiff_t>(count);
  std::vector<Sector> oldest(sectors_.begin(), end);
  sectors_.erase(sectors_.begin(), end);
  // The remaining entries move to other positions, so no stored node matches any more.
  if (count) unchanged_ = 0;
  return oldest;
}

void FreeList::giveBackOldest(const std::vector<Sector> &sectors) {
  sectors_.insert(sectors_.begin(), sectors.begin(), sectors.end());
  if (!sectors.empty()) unchanged_ = 0;
}

void FreeList::load(Sector head) {
  *this = {};
  std::vector<std::vector<Sector>> content;
  for (Sector node = head; node != NoSector;) {
    const std::uint8_t *sector = ReadSector(node);
    const int count = Get16(sector + CountAt);
    // The limit on the number of nodes ends a chain that leads in a circle.
    if (count < 0 || count > static_cast<int>(nodeEntries) || nodes_.size() > Header().end / SectorSize)
      Damaged("The list of free sectors is damaged");
    nodes_.push_back(node);
    content.emplace_back();
    for (int i = 0; i < count; i++) content.back().push_back(GetSector(sector + EntriesAt + i * 4));
    node = GetSector(sector + NextAt);
  }
  std::ranges::reverse(nodes_);
  for (std::size_t i = content.size(); i-- > 0;) {
    // Only full nodes from the bottom up count: with 124, 124 and 10 entries, unchanged_ becomes
    // 248.
    if (unchanged_ == sectors_.size() && content[i].size() == nodeEntries) unchanged_ += nodeEntries;
    sectors_.insert(sectors_.end(), content[i].begin(), content[i].end());
  }
}

std::vector<Sector> FreeList::outdatedNodes() {
  // Rounds down, so a partly filled node is replaced: 258 unchanged entries keep 2 nodes.
  const std::size_t kept = std::min(nodes_.size(), unchanged_ / nodeEntries);
  std::vector<Sector> outdated(nodes_.begin() + static_cast<std::ptrdiff_t>(kept), nodes_.end());
  nodes_.resize(kept);
  return outdated;
}

std::size_t FreeList::nodesNeeded(std::size_t more) const {
  // Rounds up: 300 entries with 2 kept nodes need 423 / 124 - 2 = 1 new node.
  return (sectors_.size() + more + nodeEntries - 1) / nodeEntries - nodes_.size();
}

Sector FreeList::store(const std::vector<Sector> &places) {
  for (const Sector place : places) {
    const std::size_t first = std::min(nodes_.size() * nodeEntries, sectors_.size());
    // How many free sectors this node lists: 0 if more nodes were reserved than the list needs.
    const std::size_t count = std::min(nodeEntries, sectors_.size() - first);
    std::uint8_t *node = FillSector(place);
    PutSector(node, NoSector);
    Put32(node + LengthAt, NodeSize);
    Put16(node + CountAt, static_cast<std::int16_t>(count));
    // Links to the node below, so the last place becomes the head.
    PutSector(node + NextAt, nodes_.empty() ? NoSector : nodes_.back());
    for (std::size_t i = 0; i < count; i++) PutSector(node + EntriesAt + i * 4, sectors_[first + i]);
    nodes_.push_back(place);
  }
  unchanged_ = sectors_.size();
  return nodes_.empty() ? NoSector : nodes_.back();
}

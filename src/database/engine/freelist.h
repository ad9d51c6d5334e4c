// The list of free sectors, used as a stack.
//
// In the file, the list is a chain of nodes with up to 124 sectors each; the first node has the top of the stack.
// Unchanged nodes are not written again. So a commit writes only one or two nodes, however many sectors are free.
#pragma once

#include "database/engine/cache.h"

class FreeList {
public:
  bool empty() const { return sectors_.empty(); }
  std::size_t size() const { return sectors_.size(); }
  void push(Sector sector) { sectors_.push_back(sector); }
  Sector pop();
  std::vector<Sector> takeOldest(std::size_t count); // from the bottom of the stack
  void giveBackOldest(const std::vector<Sector> &sectors);

  void load(Sector head);
  // Removes those nodes from the chain whose content has changed. Returns the sectors that they were in.
  std::vector<Sector> outdatedNodes();
  // How many new nodes have to be written if `more` sectors are added to the list.
  std::size_t nodesNeeded(std::size_t more) const;
  // Writes new nodes into the sectors `places`, and returns the first node of the chain. If there are more places than
  // nodes, the rest become empty nodes.
  Sector store(const std::vector<Sector> &places);

private:
  static constexpr std::size_t nodeEntries = 124;

  std::vector<Sector> sectors_;
  std::vector<Sector> nodes_; // the sector of each node in the file, the bottom one first
  // How many sectors, from the bottom of the stack, are in nodes that need not be written again.
  std::size_t unchanged_ = 0;
};

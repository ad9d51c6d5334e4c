// Free sectors, as a stack.
//
// The file has the stack as a chain of nodes with up to 124 sectors each; the first node has the top of the stack.
// Nodes that did not change are not written again. So a commit writes one or two nodes, however many sectors are free.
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
  // Removes the nodes that have changed from the chain, and returns their sectors.
  std::vector<Sector> outdatedNodes();
  // How many new nodes the list needs when `more` sectors are added to it.
  std::size_t nodesNeeded(std::size_t more) const;
  // Writes new nodes into the sectors `places`, and returns the head of the chain. Nodes that are
  // not needed stay empty.
  Sector store(const std::vector<Sector> &places);

private:
  static constexpr std::size_t nodeEntries = 124;

  std::vector<Sector> sectors_;
  std::vector<Sector> nodes_; // the sector of each node in the file, the bottom one first
  std::size_t unchanged_ = 0; // how many sectors, from the bottom, the file already lists
};

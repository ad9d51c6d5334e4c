// Free sectors, as a stack.
//
// In the file it is a chain of nodes with up to 124 sectors each, the top one first. Nodes that a change did not
// reach stay where they are, so that a commit writes one or two of them, however many sectors are free.
#pragma once

#include "database/engine/cache.h"

class FreeList {
public:
  bool empty() const { return sectors_.empty(); }
  std::size_t size() const { return sectors_.size(); }
  void push(Sector sector) { sectors_.push_back(sector); }
  Sector pop();
  std::vector<Sector> takeOldest(std::size_t count); // from the bottom
  void giveBackOldest(const std::vector<Sector> &sectors);

  void load(Sector head);
  // The sectors of nodes that are out of date; they are no longer part of the list's chain.
  std::vector<Sector> outdatedNodes();
  // How many new nodes hold the list once so many more sectors are on it.
  std::size_t nodesNeeded(std::size_t more) const;
  // Writes the new nodes into the given sectors and answers with the head of the chain. Surplus nodes stay empty.
  Sector store(const std::vector<Sector> &places);

private:
  static constexpr std::size_t nodeEntries = 124;

  std::vector<Sector> sectors_;
  std::vector<Sector> nodes_; // where the nodes lie, the bottom one first; all but new ones are full
  std::size_t unchanged_ = 0; // so many sectors from the bottom are as in the file
};

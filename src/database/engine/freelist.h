// The list of free sectors, used as a stack.
//
// In the file, the list is a chain of nodes with up to 124 sectors each; the first node has the top of the stack.
// Unchanged nodes are not written again. So most commits write only one or two nodes, however many sectors are free.
#pragma once

#include "database/engine/cache.h"

class FreeList {
public:
  bool empty() const { return sectors_.empty(); }
  std::size_t size() const { return sectors_.size(); }
  void push(Sector sector) { sectors_.push_back(sector); }
  Sector pop();
  std::vector<Sector> takeOldest(std::size_t count); // takes them from the bottom of the stack
  void giveBackOldest(const std::vector<Sector> &sectors);

  void load(Sector head);
  // Returns the sectors in the file that contain an old state of this list. The caller frees them, and then stores the
  // changed part of the list in new sectors. Each sector is returned only once.
  std::vector<Sector> outdatedNodes();
  // How many new nodes have to be written if `more` sectors are added to the list.
  std::size_t nodesNeeded(std::size_t more) const;
  // Writes the changed part of the list into the sectors `places`. Returns the sector at which reading the list has to
  // begin.
  Sector store(const std::vector<Sector> &places);

private:
  static constexpr std::size_t nodeEntries = 124;

  std::vector<Sector> sectors_;
  std::vector<Sector> nodes_; // the sectors that contain this list in the file; the first one has its first entries
  // How many entries at the beginning of sectors_ have not changed since they were stored in the file.
  std::size_t unchanged_ = 0;
};

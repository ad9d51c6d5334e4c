/*
 * Replays recorded writes onto a disk image and shows the caller what each power cut could leave
 * behind.
 */
#include "engine/tape.h"

#include <random>

void PullThePlugEverywhere(const std::vector<Tape::Entry> &entries, std::string disk,
                           const std::function<void(std::size_t, const std::string &)> &look) {
  std::mt19937 random(1);
  const auto put = [](std::string &to, std::uint64_t place, std::string_view data) {
    // A write behind the end fills the gap with zeros, as when an earlier sector was lost.
    if (to.size() < place + data.size()) to.resize(place + data.size());
    to.replace(place, data.size(), data);
  };
  std::size_t synced = 0; // `disk` has everything before this entry
  // Runs one step past the last entry, to show the state after all writes.
  for (std::size_t i = 0; i <= entries.size(); i++) {
    std::string stopped = disk;
    for (std::size_t late = synced; late < i; late++)
      for (std::size_t begin = 0; begin < entries[late].data.size(); begin += 512)
        if (random() % 4 != 0) // three of four sectors have reached the disk
          put(stopped, entries[late].place + begin, std::string_view(entries[late].data).substr(begin, 512));
    look(i, stopped);
    if (i == entries.size() || !entries[i].sync) continue;
    // Only now do the writes before this sync count as certain.
    for (; synced < i; synced++) put(disk, entries[synced].place, entries[synced].data);
    synced = i + 1;
  }
}

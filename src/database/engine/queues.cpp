// Queues in the database file, through which other programs pass work to each other. Each is a chain of nodes with up
// to sixty entries.
#include "database/engine/queues.h"

#include "database/engine/bytes.h"
#include "database/engine/chains.h"
#include "database/engine/holds.h"
#include "database/engine/sectors.h"

#include <array>
#include <utility>

namespace {

// A node has the number of its entries, the sector of the next older node, and the entries.
struct Node {
  static constexpr std::int32_t size = 488, most = 60;

  std::uint8_t *bytes;

  int count() const { return Get16(bytes); }
  void setCount(int count) const { Put16(bytes, static_cast<std::int16_t>(count)); }
  Sector below() const { return GetSector(bytes + 4); }
  std::uint8_t *entry(int index) const { return bytes + 8 + index * 8; }
};

Sector MakeNode(Sector below) {
  std::array<std::uint8_t, Node::size> node{};
  PutSector(&node[4], below);
  return StorePlain(node.data(), Node::size);
}

bool IsQueue(int queue) { return queue >= 0 && queue < static_cast<int>(DbHeader().queues.size()); }

} // namespace

bool D4QueuePush(int queue, const QueueEntry &entry) {
  if (!IsQueue(queue)) return false;
  return Change([&] {
    Sector &head = Header().queues[queue];
    if (head == NoSector || Get16(ReadPlain(head, Node::size)) == Node::most) head = MakeNode(head);
    const Node node{ChangePlain(head)};
    const int count = node.count();
    if (count < 0 || count >= Node::most) Damaged("A queue is damaged");
    Put16(node.entry(count), entry.a);
    Put16(node.entry(count) + 2, entry.b);
    Put32(node.entry(count) + 4, entry.c);
    node.setCount(count + 1);
    Header().queueEntries++;
  });
}

bool D4QueuePop(int queue, QueueEntry &entry) {
  if (!IsQueue(queue) || !D4DatabaseIsOpen() || Header().queues[queue] == NoSector) return false;
  return Change([&] {
    Sector &head = Header().queues[queue];
    const Node node{ChangePlain(head)};
    const int last = node.count() - 1;
    if (last < 0 || last >= Node::most) Damaged("A queue is damaged");
    entry = {Get16(node.entry(last)), Get16(node.entry(last) + 2), Get32(node.entry(last) + 4)};
    node.setCount(last);
    Header().queueEntries--;
    if (last > 0) return;
    const Sector empty = std::exchange(head, node.below());
    ReleasePlain(empty, Node::size);
  });
}

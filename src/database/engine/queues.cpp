// Queues: stacks of small entries, in nodes of sixty.
#include "database/engine/bytes.h"
#include "database/engine/chains.h"
#include "database/engine/holds.h"
#include "database/engine/sectors.h"

#include <cstring>

namespace {

// The count, the node below in the stack, and the entries.
struct Node {
  static constexpr std::int32_t size = 488, most = 60;

  std::array<std::uint8_t, size> bytes{};

  explicit Node(Sector below) { PutSector(&bytes[4], below); }
  static Node at(Sector sector) {
    Node node(NoSector);
    std::memcpy(node.bytes.data(), ReadPlain(sector, size, nullptr), size);
    if (node.count() < 1 || node.count() > most) Damaged("A queue is damaged");
    return node;
  }
  int count() const { return Get16(&bytes[0]); }
  void setCount(int count) { Put16(&bytes[0], static_cast<std::int16_t>(count)); }
  Sector below() const { return GetSector(&bytes[4]); }
  std::uint8_t *entry(int index) { return &bytes[8 + index * 8]; }
};

bool IsQueue(int queue) { return queue >= 0 && queue < static_cast<int>(DbHeader().queues.size()); }

} // namespace

bool D4QueuePush(int queue, const QueueEntry &entry) {
  if (!IsQueue(queue)) return false;
  return Change([&] {
    Sector &head = Header().queues[queue];
    Node node = head == NoSector ? Node(NoSector) : Node::at(head);
    const bool begins = head == NoSector || node.count() == Node::most;
    if (begins) node = Node(head);
    std::uint8_t *place = node.entry(node.count());
    Put16(place, entry.a);
    Put16(place + 2, entry.b);
    Put32(place + 4, entry.c);
    node.setCount(node.count() + 1);
    head = begins ? StorePlain(node.bytes.data(), Node::size) : RewritePlain(head, node.bytes.data(), Node::size);
    Header().queueEntries++;
  });
}

bool D4QueuePop(int queue, QueueEntry &entry) {
  if (!IsQueue(queue) || !D4DatabaseIsOpen() || Header().queues[queue] == NoSector) return false;
  return Change([&] {
    Sector &head = Header().queues[queue];
    Node node = Node::at(head);
    const int last = node.count() - 1;
    const std::uint8_t *place = node.entry(last);
    entry = {Get16(place), Get16(place + 2), Get32(place + 4)};
    node.setCount(last);
    if (last > 0) {
      head = RewritePlain(head, node.bytes.data(), Node::size);
    } else {
      ReleasePlain(head, Node::size);
      head = node.below();
    }
    Header().queueEntries--;
  });
}

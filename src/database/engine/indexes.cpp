#include "database/engine/indexes.h"

#include "database/engine/bytes.h"
#include "database/engine/chains.h"
#include "database/engine/failure.h"
#include "database/engine/sectors.h"
#include "database/engine/segments.h"

#include <algorithm>
#include <cstring>

// ---- the list of all indexes --------------------------------------------------------------------------------
// The list of all indexes is a chain of nodes. A node has a count, the id of the next node, and up to six indexes: the
// name of each, and the id under which its IndexHead is stored.

namespace {

struct ListNode {
  static constexpr std::int32_t size = 416, most = 6, nameSize = 64;

  std::array<std::uint8_t, size> bytes{};

  ListNode() { setNext(-1); }
  explicit ListNode(std::int32_t segment) {
    const Sector sector = FindSegment(segment);
    if (sector == NoSector) Damaged("Crappy CurHeadMasterList");
    std::memcpy(bytes.data(), ReadPlain(sector, size), size);
    // The ids of the nodes must rise. Otherwise a damaged list could lead in a circle.
    if (count() < 0 || count() > most || (next() != -1 && next() <= segment)) Damaged("Crappy CurHeadMasterList");
  }

  int count() const { return Get16(&bytes[0]); }
  std::int32_t next() const { return Get32(&bytes[4]); }
  void setNext(std::int32_t segment) { Put32(&bytes[4], segment); }
  std::uint8_t *entry(int index) { return &bytes[8 + index * (nameSize + 4)]; }
  std::string_view name(int index) {
    return {reinterpret_cast<const char *>(entry(index) + 1), std::min<std::size_t>(*entry(index), nameSize - 1)};
  }
  std::int32_t head(int index) { return Get32(entry(index) + nameSize); }
  void append(std::string_view name, std::int32_t head) {
    std::uint8_t *place = entry(count());
    place[0] = static_cast<std::uint8_t>(name.size());
    std::memcpy(place + 1, name.data(), name.size());
    Put32(place + nameSize, head);
    Put16(&bytes[0], static_cast<std::int16_t>(count() + 1));
  }
};

// These two functions store an IndexHead or a ListNode, which both fit one sector.
template <class Bytes> std::int32_t AddPlainSegment(const Bytes &bytes) {
  return AddSegment(StorePlain(bytes.data(), bytes.size()));
}
template <class Bytes> void StorePlainSegment(std::int32_t number, const Bytes &bytes) {
  const Sector before = FindSegment(number);
  Sector now = before;
  std::memcpy(ChangePlain(now), bytes.data(), bytes.size());
  if (now != before) MoveSegment(number, now);
}

using HeadBytes = std::array<std::uint8_t, 8>;
HeadBytes BytesOf(const IndexHead &head) {
  HeadBytes bytes;
  Put32(&bytes[0], head.levels);
  PutSector(&bytes[4], head.root);
  return bytes;
}

std::string NameOf(const RecordDesc &record, const KeyDesc &key) {
  return key.name.empty() ? record.name : record.name + ":" + key.name;
}

void FindHead(std::string name, IndexHead &head) {
  name = name.substr(0, ListNode::nameSize - 1);
  for (std::int32_t segment = Header().masterList; segment != -1;) {
    ListNode node(segment);
    for (int i = 0; i < node.count(); i++) {
      if (node.name(i) != name) continue;
      const std::int32_t number = node.head(i);
      const Sector sector = FindSegment(number);
      if (sector == NoSector) Damaged("Crappy CurHeadMasterList");
      const std::uint8_t *bytes = ReadPlain(sector, sizeof(HeadBytes));
      head = {.segment = number, .levels = Get32(bytes), .root = GetSector(bytes + 4)};
      return;
    }
    segment = node.next();
  }
}

void ListHead(std::string name, const IndexHead &head) {
  name = name.substr(0, ListNode::nameSize - 1);
  std::int32_t segment = Header().masterList;
  ListNode node(segment);
  while (node.next() != -1) node = ListNode(segment = node.next());
  if (node.count() == ListNode::most) {
    const std::int32_t last = AddPlainSegment(ListNode().bytes);
    node.setNext(last);
    StorePlainSegment(segment, node.bytes);
    node = ListNode(segment = last);
  }
  node.append(name, head.segment);
  StorePlainSegment(segment, node.bytes);
}

} // namespace

void MakeIndexes() { Header().masterList = AddPlainSegment(ListNode().bytes); }

bool IsSegmentOfIndexes(std::int32_t number) {
  for (std::int32_t segment = Header().masterList; segment != -1;) {
    if (segment == number) return true;
    ListNode node(segment);
    for (int i = 0; i < node.count(); i++)
      if (node.head(i) == number) return true;
    segment = node.next();
  }
  return false;
}

// ---- nodes ----------------------------------------------------------------------------------------------------
// A node of an index has the number of its entries, the number of records below it, and the entries:
//   in a leaf       one for each record
//   in other nodes  one for each node below, with the id and the key of the first record there

namespace {

struct EntryView {
  static constexpr std::int32_t headSize = 12;

  const std::uint8_t *bytes;

  Sector child() const { return GetSector(bytes); }
  std::int32_t records() const { return Get32(bytes + 4); }
  std::int32_t id() const { return Get32(bytes + 8); }
  const std::uint8_t *key() const { return bytes + headSize; }
};

// A new entry for a node. There is room for the longest key, but only the bytes of this key are filled.
struct EntryData : std::array<std::uint8_t, EntryView::headSize + LargestKey> {
  EntryData() {
    std::memset(data(), 0, EntryView::headSize);
    PutSector(data(), NoSector);
  }
};

constexpr std::int32_t NodeHead = 8;
constexpr std::int32_t LargestNode = NodeHead + 3 * (EntryView::headSize + LargestKey);

const std::uint8_t *ReadNode(Sector sector, const KeyDesc &key) {
  static std::array<std::uint8_t, LargestNode> buffer; // only used for nodes that are longer than a sector
  return ReadPlain(sector, key.nodeSize, buffer.data());
}

struct Node {
  const KeyDesc &key;
  std::uint8_t *bytes;

  int count() const { return Get16(bytes); }
  bool full() const { return count() == key.entriesPerNode; }
  std::int32_t entrySize() const { return key.length + EntryView::headSize; }
  std::uint8_t *entry(int index) const { return bytes + NodeHead + index * entrySize(); }

  void set(int index, const EntryData &changed) const {
    countRecords(EntryView{changed.data()}.records() - EntryView{entry(index)}.records());
    std::memcpy(entry(index), changed.data(), entrySize());
  }
  void insert(int index, const EntryData &added) const {
    std::memmove(entry(index + 1), entry(index), (count() - index) * entrySize());
    std::memcpy(entry(index), added.data(), entrySize());
    setCount(count() + 1);
    countRecords(EntryView{added.data()}.records());
  }
  void append(const std::uint8_t *added) const {
    std::memcpy(entry(count()), added, entrySize());
    setCount(count() + 1);
    countRecords(EntryView{added}.records());
  }
  void remove(int index) const {
    countRecords(-EntryView{entry(index)}.records());
    std::memmove(entry(index), entry(index + 1), (count() - index - 1) * entrySize());
    setCount(count() - 1);
  }
  // Moves the entry `from` and all entries behind it into `to`, an empty node.
  void moveTail(int from, const Node &to) const {
    std::memcpy(to.entry(0), entry(from), (count() - from) * entrySize());
    to.setCount(count() - from);
    setCount(from);
    for (int i = 0; i < to.count(); i++) to.countRecords(EntryView{to.entry(i)}.records());
    countRecords(-Get32(to.bytes + 4));
  }
  // Makes the entry for this node in its parent node. The caller fills in the sector.
  void summarize(EntryData &summary) const {
    std::memcpy(summary.data(), entry(0), entrySize());
    std::memcpy(&summary[4], bytes + 4, 4);
  }

private:
  void setCount(int count) const { Put16(bytes, static_cast<std::int16_t>(count)); }
  void countRecords(std::int32_t more) const { Put32(bytes + 4, Get32(bytes + 4) + more); }
};

// A node that is not in the file yet.
struct NewNode : Node {
  std::array<std::uint8_t, LargestNode> memory;

  explicit NewNode(const KeyDesc &key) : Node{key, nullptr} {
    bytes = static_cast<std::uint8_t *>(std::memset(memory.data(), 0, key.nodeSize));
  }
  void store(EntryData &summary) const {
    summarize(summary);
    PutSector(summary.data(), StorePlain(bytes, key.nodeSize));
  }
};

// A node of the file that is to be changed. Its bytes may lie in the cache: call `store` before any other sector is
// read or changed.
struct ChangedNode : Node {
  Sector sector;

  ChangedNode(const KeyDesc &key, Sector sector) : Node{key, nullptr}, sector(sector) {
    static std::array<std::uint8_t, LargestNode> buffer; // only used for nodes that are longer than a sector
    if (key.nodeSize > PlainRoom)
      bytes = static_cast<std::uint8_t *>(std::memcpy(buffer.data(), ReadNode(sector, key), key.nodeSize));
    else
      bytes = ChangePlain(this->sector);
  }
  void store(EntryData &summary) {
    summarize(summary);
    if (key.nodeSize > PlainRoom) {
      ReleasePlain(sector, key.nodeSize);
      sector = StorePlain(bytes, key.nodeSize);
    }
    PutSector(summary.data(), sector);
  }
};

} // namespace

constexpr int MostLevels = 50;

// ---- filling an empty index -------------------------------------------------------------------------------------------
// An import fills whole registers, and their keys are rarely read before it ends. So the entries of an empty index are
// first collected in memory. Then they are sorted, and each node is written only once.

namespace {

using Pieces = std::vector<std::vector<std::uint8_t>>;

std::vector<const std::uint8_t *> InOrder(const KeyDesc &key, const Pieces &pieces) {
  struct Place {
    KeyBegin begin;
    std::size_t number; // the order in which the entries were added
    const std::uint8_t *entry;
  };
  std::vector<Place> places;
  const std::size_t entrySize = key.length + EntryView::headSize;
  places.reserve(pieces.size() * pieces.back().capacity() / entrySize);
  for (const std::vector<std::uint8_t> &piece : pieces)
    for (const std::uint8_t *entry = piece.data(); entry != piece.data() + piece.size(); entry += entrySize)
      places.push_back({BeginOf(key, EntryView{entry}.key()), places.size(), entry});
  const auto isBefore = [&key](const Place &a, const Place &b) {
    if (a.begin != b.begin) return a.begin < b.begin;
    const int order = KeyCompare(key, EntryView{a.entry}.key(), EntryView{b.entry}.key());
    return order ? order < 0 : a.number < b.number;
  };
  if (!std::ranges::is_sorted(places, isBefore)) std::ranges::sort(places, isBefore);
  std::vector<const std::uint8_t *> ordered;
  ordered.reserve(places.size());
  for (const Place &place : places) ordered.push_back(place.entry);
  return ordered;
}

// Writes the entries into new nodes, and returns an entry for each node, for the level above.
std::vector<std::uint8_t> StoreLevel(const KeyDesc &key, const std::vector<const std::uint8_t *> &entries) {
  std::vector<std::uint8_t> above;
  for (auto entry = entries.begin(); entry != entries.end();) {
    NewNode node(key);
    for (; entry != entries.end() && !node.full(); ++entry) node.append(*entry);
    EntryData summary;
    node.store(summary);
    above.insert(above.end(), summary.begin(), summary.begin() + node.entrySize());
  }
  return above;
}

void EnterWaiting(IndexHead &head) {
  if (head.waiting.empty()) return;
  const Pieces entries = std::exchange(head.waiting, {});
  const KeyDesc &key = *head.key;
  const std::size_t entrySize = key.length + EntryView::headSize;
  ReleasePlain(head.root, key.nodeSize);
  std::vector<std::uint8_t> nodes = StoreLevel(key, InOrder(key, entries));
  for (head.levels = 1; nodes.size() > entrySize; head.levels++) {
    std::vector<const std::uint8_t *> below;
    for (std::size_t place = 0; place < nodes.size(); place += entrySize) below.push_back(&nodes[place]);
    nodes = StoreLevel(key, below);
  }
  head.root = GetSector(nodes.data());
  head.records = EntryView{nodes.data()}.records();
  head.leaf = NoSector;
  head.content = 0;
}

} // namespace

void StoreIndexHeads() {
  for (IndexHead &head : State().indexes) {
    if (!head.changed) continue;
    EnterWaiting(head);
    StorePlainSegment(head.segment, BytesOf(head));
    head.changed = false;
  }
}

struct Index::Path {
  struct Step {
    Sector node;
    int entry;
  };
  std::array<Step, MostLevels> steps;
  int levels = 0;

  const Step &leaf() const { return steps[levels - 1]; }
};

// ---- reading ----------------------------------------------------------------------------------------------------

// Goes from the root to a leaf. In each node, the function `choose` returns which entry to follow. It gets the entries,
// their number, how many records come before this node, and whether the node is a leaf.
template <class Choose> void Index::descend(Path &path, Choose choose) const {
  const std::int32_t entrySize = key_.length + EntryView::headSize;
  path.levels = head_.levels;
  if (path.levels < 1 || path.levels > static_cast<int>(path.steps.size())) Damaged("An index is damaged");
  Sector sector = head_.root;
  std::int32_t before = 0;
  for (int level = 0; level < path.levels; level++) {
    const std::uint8_t *node = ReadNode(sector, key_);
    const bool leaf = level == path.levels - 1;
    const int count = Get16(node);
    if (count < (leaf ? 0 : 1) || count > key_.entriesPerNode) Damaged("An index is damaged");
    const int entry = choose(node + NodeHead, count, before, leaf);
    path.steps[level] = {sector, entry};
    if (leaf) {
      head_.leaf = sector;
      head_.leafBegin = before;
      return;
    }
    for (int i = 0; i < entry; i++) before += EntryView{node + NodeHead + i * entrySize}.records();
    sector = EntryView{node + NodeHead + entry * entrySize}.child();
  }
}

Index::Index(const RecordDesc &record, const KeyDesc &key)
    : record_(record), key_(key), head_(State().indexes.at(key.slot)) {
  if (key.length > LargestKey) Damaged("The key is too long: " + NameOf(record, key));
  if (!head_.lookedUp) FindHead(NameOf(record, key), head_);
  head_.lookedUp = true;
}

// A damaged index may say that it has billions of records, and a loop over them would not end. So a number is refused
// if the file is too small for so many records.
std::int32_t Index::count() const {
  if (!head_.segment) return 0;
  EnterWaiting(head_);
  if (head_.records < 0) {
    const std::int64_t records = Get32(ReadNode(head_.root, key_) + 4);
    // How many bytes a record takes in the file at least. A `simple` record is stored only as an entry in the index,
    // any other record has a sector of its own.
    const std::int64_t least = record_.simple ? key_.length + EntryView::headSize : SectorSize;
    if (records < 0 || records * least > static_cast<std::int64_t>(Header().end)) Damaged("An index is damaged");
    head_.records = static_cast<std::int32_t>(records);
  }
  return head_.records;
}

// Finds the place of the value among the entries, and the nodes that lead there.
void Index::toValue(Path &path, const std::uint8_t *value, int fields, bool equalToo) const {
  const std::int32_t entrySize = key_.length + EntryView::headSize;
  descend(path, [&](const std::uint8_t *entries, int count, std::int32_t, bool leaf) {
    int low = 0, high = count; // the result lies between these
    // A binary search that begins with the last entry: new keys mostly come last.
    for (int middle = count - 1; low < high; middle = (low + high) / 2) {
      const int order = KeyCompare(key_, EntryView{entries + middle * entrySize}.key(), value, fields);
      if (order < 0 || (equalToo && order == 0))
        low = middle + 1;
      else
        high = middle;
    }
    return leaf ? low : std::max(low - 1, 0);
  });
}

// Finds the entry with the number `place`, counted from 0 over the whole index, and the nodes that lead there.
void Index::toPlace(Path &path, std::int32_t place) const {
  const std::int32_t entrySize = key_.length + EntryView::headSize;
  descend(path, [&](const std::uint8_t *entries, int count, std::int32_t before, bool leaf) {
    if (leaf) return place - before < count ? place - before : throw Failure{Failure::damaged, "An index is damaged"};
    int entry = 0;
    for (; entry < count - 1; entry++) {
      before += EntryView{entries + entry * entrySize}.records();
      if (before > place) break;
    }
    // A loop over the records needs the next node soon: this loads it ahead.
    if (entry < count - 1) ExpectSector(EntryView{entries + (entry + 1) * entrySize}.child());
    return entry;
  });
}

// When a document is approved, the same customer, items and accounts are looked up again and again. So the results of
// searches are remembered until the index changes.
namespace {

struct Remembered {
  static constexpr std::int32_t longest = 48;

  // The version of the index's content in which this result was found. Every change of the index makes a new version.
  std::uint64_t content = 0;
  std::array<std::uint8_t, longest> value{};
  int fields = 0;
  bool equalToo = false;
  std::int32_t place = 0, leafBegin = 0;
  Sector leaf = NoSector;

  bool isOf(const IndexHead &head, const KeyDesc &key, const std::uint8_t *asked) const {
    return content == head.content && std::memcmp(value.data(), asked, key.length) == 0;
  }
};

Remembered &MemoryFor(const IndexHead &head, const KeyDesc &key, const std::uint8_t *value) {
  static std::array<Remembered, 512> memory;
  std::uint64_t hash = head.content;
  for (std::int32_t done = 0; done < key.length; done += 8) {
    std::uint64_t part = 0;
    std::memcpy(&part, value + done, std::min(key.length - done, 8));
    hash = (hash ^ part) * 0x9E3779B97F4A7C15;
    hash ^= hash >> 32;
  }
  return memory[hash % memory.size()];
}

} // namespace

std::int32_t Index::countBefore(const std::uint8_t *value, int fields, bool equalToo) const {
  if (!head_.segment) return 0;
  EnterWaiting(head_);
  static std::uint64_t lastContent = 0;
  if (!head_.content) head_.content = ++lastContent;
  Remembered notKept;
  Remembered &known = key_.length > Remembered::longest ? notKept : MemoryFor(head_, key_, value);
  if (known.isOf(head_, key_, value) && known.fields == fields && known.equalToo == equalToo) {
    head_.leaf = known.leaf;
    head_.leafBegin = known.leafBegin;
    return known.place;
  }
  Path path;
  toValue(path, value, fields, equalToo);
  known.content = head_.content;
  std::memcpy(known.value.data(), value, std::min<std::int32_t>(key_.length, Remembered::longest));
  known.fields = fields;
  known.equalToo = equalToo;
  known.place = head_.leafBegin + path.leaf().entry;
  known.leafBegin = head_.leafBegin;
  known.leaf = head_.leaf;
  return known.place;
}

Index::Entry Index::at(std::int32_t place) const {
  if (place < 0 || place >= count()) return {};
  const std::uint8_t *leaf = head_.leaf == NoSector ? nullptr : ReadNode(head_.leaf, key_);
  if (!leaf || place < head_.leafBegin || place >= head_.leafBegin + Get16(leaf)) {
    Path path;
    toPlace(path, place);
    leaf = ReadNode(head_.leaf, key_);
  }
  const EntryView entry{leaf + NodeHead + (place - head_.leafBegin) * (key_.length + EntryView::headSize)};
  return {entry.id(), entry.key()};
}

// ---- changing -----------------------------------------------------------------------------------------------------

void Index::setRoot(Sector root, int levels, std::int32_t records) {
  head_.root = root;
  head_.levels = levels;
  head_.records = records;
  head_.changed = true;
  head_.leaf = NoSector;
  head_.content = 0;
}

void Index::insert(const std::uint8_t *value, std::int32_t id) {
  if (!head_.segment) {
    EntryData root;
    NewNode(key_).store(root);
    head_ = {.lookedUp = true, .levels = 1, .root = GetSector(root.data())};
    head_.segment = AddPlainSegment(BytesOf(head_));
    ListHead(NameOf(record_, key_), head_);
  }
  EntryData below, added;
  Put32(&added[4], 1);
  Put32(&added[8], id);
  std::memcpy(&added[EntryView::headSize], value, key_.length);
  if (key_.slot != BlocksSlot && (!head_.waiting.empty() || count() == 0)) {
    constexpr std::size_t pieceSize = 64 << 10, mostPieces = 256;
    const std::size_t entrySize = key_.length + EntryView::headSize;
    if (head_.waiting.empty() || head_.waiting.back().size() + entrySize > head_.waiting.back().capacity())
      head_.waiting.emplace_back().reserve(head_.waiting.size() == 1 ? entrySize * 8 : pieceSize);
    head_.waiting.back().insert(head_.waiting.back().end(), added.begin(), added.begin() + entrySize);
    head_.key = &key_;
    head_.changed = true;
    if (head_.waiting.size() > mostPieces) EnterWaiting(head_);
    return;
  }
  Path path;
  toValue(path, value, 0, true);

  // Changes the nodes from the leaf up to the root.
  bool adding = true;
  for (int level = path.levels - 1; level >= 0; level--) {
    const auto [sector, entry] = path.steps[level];
    const bool leaf = level == path.levels - 1;
    ChangedNode node(key_, sector);
    // Updates the entry that points to the changed node one level below.
    if (!leaf) node.set(entry, below);
    const int place = leaf ? entry : entry + 1;
    if (adding && node.full()) {
      // A full node is split into halves. But new keys mostly come last: then the full node stays full, and a new node
      // begins. The index of the settings is always split into halves.
      const bool rising = place == node.count() && key_.slot != BlocksSlot;
      const int kept = rising ? node.count() : key_.entriesPerNode / 2;
      NewNode beside(key_);
      node.moveTail(kept, beside);
      if (place > kept || rising)
        beside.insert(place - kept, added);
      else
        node.insert(place, added);
      node.store(below);
      // The new node needs an entry one level above: `added`.
      beside.store(added);
    } else {
      if (adding) node.insert(place, added);
      node.store(below);
      adding = false;
    }
  }
  if (adding) {
    NewNode root(key_);
    root.insert(0, below);
    root.insert(1, added);
    root.store(below);
  }
  setRoot(GetSector(below.data()), path.levels + adding, EntryView{below.data()}.records());
}

// ---- indexes whose keys the program does not describe any more ----------------------------------------------------

namespace {

KeyDesc KeyOfLength(std::int32_t length) {
  return {.nodeSize = std::max(PlainRoom, NodeHead + 3 * (length + EntryView::headSize)),
          .length = static_cast<std::int16_t>(length)};
}

template <class Use> void ForEachEntry(const KeyDesc &key, Sector sector, Use use) {
  const std::uint8_t *node = ReadNode(sector, key);
  const std::int32_t entrySize = key.length + EntryView::headSize, count = Get16(node);
  if (count < 0 || NodeHead + count * entrySize > key.nodeSize) Damaged("An index is damaged");
  for (int i = 0; i < count; i++) use(EntryView{node + NodeHead + i * entrySize});
}

std::vector<Sector> NodesBelow(const KeyDesc &key, Sector root, int levels) {
  if (levels < 1 || levels > MostLevels) Damaged("An index is damaged");
  std::vector<Sector> below;
  if (levels > 1) ForEachEntry(key, root, [&](EntryView entry) { below.push_back(entry.child()); });
  return below;
}

void ReleaseTree(const KeyDesc &key, Sector root, int levels) {
  for (const Sector child : NodesBelow(key, root, levels)) ReleaseTree(key, child, levels - 1);
  ReleasePlain(root, key.nodeSize);
}

template <class Use> void ForEachInTree(const KeyDesc &key, Sector root, int levels, const Use &use) {
  for (const Sector child : NodesBelow(key, root, levels)) ForEachInTree(key, child, levels - 1, use);
  if (levels == 1) ForEachEntry(key, root, [&](EntryView entry) { use(entry.id(), entry.key()); });
}

} // namespace

std::int32_t CountInIndex(const std::string &name, std::int32_t keyLength) {
  IndexHead head;
  FindHead(name, head);
  return head.segment ? Get32(ReadNode(head.root, KeyOfLength(keyLength)) + 4) : 0;
}

std::vector<std::uint8_t> KeysInIndex(const std::string &name, std::int32_t keyLength) {
  std::vector<std::uint8_t> keys;
  ForEachInIndex(name, keyLength,
                 [&](std::int32_t, const std::uint8_t *key) { keys.insert(keys.end(), key, key + keyLength); });
  return keys;
}

void ForEachInIndex(const std::string &name, std::int32_t keyLength,
                    const std::function<void(std::int32_t id, const std::uint8_t *key)> &use) {
  IndexHead head;
  FindHead(name, head);
  if (head.segment) ForEachInTree(KeyOfLength(keyLength), head.root, head.levels, use);
}

void EmptyIndex(const std::string &name, std::int32_t keyLength, const KeyDesc *newKey) {
  IndexHead head;
  FindHead(name, head);
  if (!head.segment) return;
  const KeyDesc before = KeyOfLength(keyLength);
  ReleaseTree(before, head.root, head.levels);
  EntryData root;
  NewNode(newKey ? *newKey : before).store(root);
  head.levels = 1;
  head.root = GetSector(root.data());
  StorePlainSegment(head.segment, BytesOf(head));
  State().indexes.fill({}); // the heads of all indexes are read again when they are needed
}

// ---- erasing ------------------------------------------------------------------------------------------------------

bool Index::erase(const std::uint8_t *value, std::int32_t id) {
  std::int32_t place = countBefore(value, 0, false);
  for (Entry entry = at(place);; entry = at(++place)) {
    if (!entry.key || KeyCompare(key_, entry.key, value) != 0) return false;
    if (entry.id == id) break;
  }
  Path path;
  toPlace(path, place);

  EntryData below;
  bool gone = true; // true if the entry has to be removed: its record or its node was deleted
  for (int level = path.levels - 1; level >= 0; level--) {
    const auto [sector, entry] = path.steps[level];
    ChangedNode node(key_, sector);
    if (gone)
      node.remove(entry);
    else
      node.set(entry, below);
    gone = node.count() == 0 && level > 0;
    if (gone)
      ReleasePlain(node.sector, key_.nodeSize);
    else
      node.store(below);
  }

  Sector root = GetSector(below.data());
  int levels = path.levels;
  for (; levels > 1; levels--) {
    const std::uint8_t *node = ReadNode(root, key_);
    if (Get16(node) > 1) break;
    const Sector only = EntryView{node + NodeHead}.child();
    ReleasePlain(root, key_.nodeSize);
    root = only;
  }
  setRoot(root, levels, EntryView{below.data()}.records());
  return true;
}

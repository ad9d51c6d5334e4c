// Indexes: a tree for every key, from its value to the records that have it.
//
// Entries stand in the order of the key, equal ones in the order in which they came. Every node knows how many
// entries lie below each of its own, so the n-th record, or the place of a record, is found without counting.
// Nodes are never merged; they go when they are empty.
#pragma once

#include "database/engine/keys.h"
#include "database/engine/state.h"

#include <functional>

constexpr std::int16_t BlocksSlot = 1; // the index of the settings blocks; keys of registers have others

void MakeIndexes();     // the empty list of them, in a new database
void StoreIndexHeads(); // before a commit
// Whether it is a node of that list or the head of an index. They are numbered among the records.
bool IsSegmentOfIndexes(std::int32_t number);

// For those that the program describes in another way, or not any more: their keys were so long.
std::int32_t CountInIndex(const std::string &name, std::int32_t keyLength);
std::vector<std::uint8_t> KeysInIndex(const std::string &name, std::int32_t keyLength); // one after the other
// Calls `use` with the segment and the key of each entry, in their order.
void ForEachInIndex(const std::string &name, std::int32_t keyLength,
                    const std::function<void(std::int32_t id, const std::uint8_t *key)> &use);
// Leaves it without entries, ready for those of the new key if there is one. Comes before any other change of the hold.
void EmptyIndex(const std::string &name, std::int32_t keyLength, const KeyDesc *newKey);

class Index {
public:
  Index(const RecordDesc &record, const KeyDesc &key); // of the state in force

  std::int32_t count() const;
  int levels() const { return head_.levels; }
  // How many entries come before the value, with `equalToo` those that are equal to it as well. `fields` leading
  // ones of the key are compared, 0: all.
  std::int32_t countBefore(const std::uint8_t *value, int fields, bool equalToo) const;

  struct Entry {
    std::int32_t id = -1;
    const std::uint8_t *key = nullptr; // valid until the next call of the engine; null: no such entry
  };
  Entry at(std::int32_t place) const; // from 0

  void insert(const std::uint8_t *value, std::int32_t id); // behind all equal ones
  bool erase(const std::uint8_t *value, std::int32_t id);  // false when there is no such entry

private:
  struct Path;
  template <class Choose> void descend(Path &path, Choose choose) const;
  void toValue(Path &path, const std::uint8_t *value, int fields, bool equalToo) const;
  void toPlace(Path &path, std::int32_t place) const;
  void setRoot(Sector root, int levels, std::int32_t records);

  const RecordDesc &record_;
  const KeyDesc &key_;
  IndexHead &head_;
};

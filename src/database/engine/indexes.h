// Indexes: for every key a tree that leads from the key to the records.
//
// Entries are in the order of the key. Those with the same key are in the order in which they were added. Every node
// knows how many records lie below each of its entries. So the 5000th record is found without reading those before it.
// Empty nodes are removed, but half-empty nodes are never merged.
#pragma once

#include "database/engine/keys.h"
#include "database/engine/state.h"

#include <functional>

// State().indexes has a slot for each key of each register. This slot is for the index of the settings.
constexpr std::int16_t BlocksSlot = 1;

void MakeIndexes();     // for a new database
void StoreIndexHeads(); // writes changes of indexes that are still only in memory; call it before a commit
// True if the number belongs to an index. Records and indexes are numbered in one series, so a wrong record id may be
// the number of an index.
bool IsSegmentOfIndexes(std::int32_t number);

// For files that an older program has written: read indexes that this program no longer has, or has with other fields.
// `keyLength` is how many bytes a key has in the old index.
std::int32_t CountInIndex(const std::string &name, std::int32_t keyLength);
std::vector<std::uint8_t> KeysInIndex(const std::string &name, std::int32_t keyLength); // all keys, one after the other
// Calls `use` with the record id and the key of each entry, in the order of the keys.
void ForEachInIndex(const std::string &name, std::int32_t keyLength,
                    const std::function<void(std::int32_t id, const std::uint8_t *key)> &use);
// Empties an index whose key has a new definition (`newKey`) or no longer exists (null). Call this before any other
// change in the database transaction.
void EmptyIndex(const std::string &name, std::int32_t keyLength, const KeyDesc *newKey);

class Index {
public:
  Index(const RecordDesc &record, const KeyDesc &key);

  std::int32_t count() const;
  int levels() const { return head_.levels; }
  // How many entries come before the value; with `equalToo`, also counts entries that are equal to it. Compares only
  // the first `fields` fields of the key; 0: all of them.
  std::int32_t countBefore(const std::uint8_t *value, int fields, bool equalToo) const;

  struct Entry {
    std::int32_t id = -1;
    const std::uint8_t *key = nullptr; // null: there is no such entry. Valid until the next call of the engine
  };
  Entry at(std::int32_t place) const; // `place` counts from 0

  void insert(const std::uint8_t *value, std::int32_t id); // the new entry comes after all entries with the same key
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

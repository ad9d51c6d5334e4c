// Indexes: a tree for every key, from its value to the records that have it.
//
// Entries stand in the order of the key; those with equal keys in the order in which they were added. Every entry of a
// node knows how many records lie below it. So the n-th record, or the place of a record, is found without counting.
// Nodes are never merged; empty ones are removed.
#pragma once

#include "database/engine/keys.h"
#include "database/engine/state.h"

#include <functional>

constexpr std::int16_t BlocksSlot = 1; // the index of the settings blocks; keys of registers have other slots

void MakeIndexes();     // stores the empty list of indexes in a new database
void StoreIndexHeads(); // writes what has changed in indexes; call it before a commit
// Whether a segment is a node of the list of indexes, or the head of an index. These segments are numbered in the same
// series as records, so a wrong record id may lead to one.
bool IsSegmentOfIndexes(std::int32_t number);

// For indexes whose keys the program describes differently now, or not any more. `keyLength` is the length of the key
// in the file.
std::int32_t CountInIndex(const std::string &name, std::int32_t keyLength);
std::vector<std::uint8_t> KeysInIndex(const std::string &name, std::int32_t keyLength); // all keys, one after the other
// Calls `use` with the segment and the key of each entry, in the order of the keys.
void ForEachInIndex(const std::string &name, std::int32_t keyLength,
                    const std::function<void(std::int32_t id, const std::uint8_t *key)> &use);
// Removes all entries. `newKey` describes the key as the program has it now, so that the index can take new entries. It
// is null if the program does not have the key any more. Call this before any other change of the hold.
void EmptyIndex(const std::string &name, std::int32_t keyLength, const KeyDesc *newKey);

class Index {
public:
  Index(const RecordDesc &record, const KeyDesc &key); // works on the state that State() returns (sectors.h)

  std::int32_t count() const;
  int levels() const { return head_.levels; }
  // How many entries come before the value; with `equalToo` those that are equal to it are counted, too. `fields` says
  // how many leading fields of the key are compared, 0 for all.
  std::int32_t countBefore(const std::uint8_t *value, int fields, bool equalToo) const;

  struct Entry {
    std::int32_t id = -1;
    const std::uint8_t *key = nullptr; // valid until the next call of the engine; null: no such entry
  };
  Entry at(std::int32_t place) const; // `place` counts from 0

  void insert(const std::uint8_t *value, std::int32_t id); // puts it behind all entries with an equal key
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

// Keys: the fields that order a register, copied one after the other out of the record.
#pragma once

#include "definitions/descriptions.h"

#include <array>
#include <string_view>

// The longest keys are those of registers whose records are stored in the keys only: a whole record.
constexpr int LargestKey = 4096;
using KeyData = std::array<std::uint8_t, LargestKey>;

void BuildKey(const RecordDesc &record, const KeyDesc &key, const void *from, std::uint8_t *to);
// Returns a negative number when `a` comes first. `fields` says how many leading fields are compared, 0 for all.
int KeyCompare(const KeyDesc &key, const std::uint8_t *a, const std::uint8_t *b, int fields = 0);
// The beginning of a key as a number, to sort faster: if the numbers of two keys differ, the key with the
// lower one comes first.
using KeyBegin = unsigned __int128;
KeyBegin BeginOf(const KeyDesc &key, const std::uint8_t *value);
// Returns the register's key with that name. If there is none, reports an error and returns its first key.
const KeyDesc *FindKeyDesc(const RecordDesc &record, std::string_view name);

// Keys: a register (such as all invoices) can be read in the order of each of its keys. A key is one or more fields,
// copied one after the other from the record.
#pragma once

#include "definitions/descriptions.h"

#include <array>
#include <string_view>

// In some registers, records are stored only in their keys. So a key can be as long as a whole record.
constexpr int LargestKey = 4096;
using KeyData = std::array<std::uint8_t, LargestKey>;

void BuildKey(const RecordDesc &record, const KeyDesc &key, const void *from, std::uint8_t *to);
// Returns a negative number if `a` comes first. Compares only the first `fields` fields of the key; 0: all of them.
int KeyCompare(const KeyDesc &key, const std::uint8_t *a, const std::uint8_t *b, int fields = 0);
// The first bytes of a key as a number. To sort faster, compare these numbers first, and the whole keys only if they
// are equal.
using KeyBegin = unsigned __int128;
KeyBegin BeginOf(const KeyDesc &key, const std::uint8_t *value);
// Returns the register's key with that name. If there is none, reports an error and returns its first key.
const KeyDesc *FindKeyDesc(const RecordDesc &record, std::string_view name);

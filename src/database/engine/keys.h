// Keys: the fields that order a register, copied one after the other out of the record.
#pragma once

#include "definitions/descriptions.h"

#include <array>
#include <string_view>

// The longest is a whole record of a register that lives in its keys.
constexpr int LargestKey = 4096;
using KeyData = std::array<std::uint8_t, LargestKey>;

void BuildKey(const RecordDesc &record, const KeyDesc &key, const void *from, std::uint8_t *to);
// Negative when a comes first. `fields` leading ones count, 0: all.
int KeyCompare(const KeyDesc &key, const std::uint8_t *a, const std::uint8_t *b, int fields = 0);
// What a key begins with, as a number: of two keys with different ones the lower comes first.
using KeyBegin = unsigned __int128;
KeyBegin BeginOf(const KeyDesc &key, const std::uint8_t *value);
// The register's key of that name; the first one, and a message, when there is none.
const KeyDesc *FindKeyDesc(const RecordDesc &record, std::string_view name);

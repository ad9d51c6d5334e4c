// Reads and writes numbers in the byte order of the file, which is that of the machine that made it.
#pragma once

#include "database/engine/engine.h"

#include <cstdint>
#include <cstring>

// Converts 16-bit and 32-bit numbers between file and memory by copying their bytes, reversed when
// foreignFile is set.
inline std::uint16_t SwapBytes(std::uint16_t number) { return __builtin_bswap16(number); }
inline std::uint32_t SwapBytes(std::uint32_t number) { return __builtin_bswap32(number); }

template <class Number> Number GetNumber(const void *at) {
  Number number;
  // Copied, not read through a cast pointer, because a number may lie at an unaligned address,
  // such as byte 6 of a sector.
  std::memcpy(&number, at, sizeof number);
  return foreignFile ? SwapBytes(number) : number;
}
template <class Number> void PutNumber(void *at, Number number) {
  // In a foreign file 1 as 16 bits becomes 0x0100 here, and GetNumber swaps it back to 1.
  if (foreignFile) number = SwapBytes(number);
  std::memcpy(at, &number, sizeof number);
}

// The cast keeps the bits, so 0xFFFF becomes -1.
inline std::int16_t Get16(const void *at) { return static_cast<std::int16_t>(GetNumber<std::uint16_t>(at)); }
inline std::int32_t Get32(const void *at) { return static_cast<std::int32_t>(GetNumber<std::uint32_t>(at)); }
inline std::uint32_t GetSector(const void *at) { return GetNumber<std::uint32_t>(at); }
inline void Put16(void *at, std::int16_t number) { PutNumber(at, static_cast<std::uint16_t>(number)); }
inline void Put32(void *at, std::int32_t number) { PutNumber(at, static_cast<std::uint32_t>(number)); }
inline void PutSector(void *at, std::uint32_t sector) { PutNumber(at, sector); }

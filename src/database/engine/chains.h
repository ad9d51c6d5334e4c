// Items that are longer than a sector, or may become so, are chains: each sector names the next one.
//
// There are two kinds. Plain items are nodes of the engine's trees and lists. Versions are records and settings blocks.
// Each sector of a version also has its place in the chain, and the first sector names the register or block. So
// versions can be found again in a file whose trees are lost.
#pragma once

#include "database/engine/state.h"

constexpr Sector EndOfVersion = 0xFFFFFFFE; // marks the last sector of a version; plain items end with NoSector
constexpr bool EndsChain(Sector next) { return next >= EndOfVersion; }

// ---- plain items ---------------------------------------------------------------------------------------------

constexpr std::int32_t PlainRoom = 504; // bytes of data in the first sector

// Returned addresses are valid until the next call that touches a sector.
Sector StorePlain(const std::uint8_t *data, std::int32_t size);
void ReleasePlain(Sector first, std::int32_t size);
// Returns the data of an item that fits one sector, to write into. The item may have to move to another sector: then
// `sector` is changed, too.
std::uint8_t *ChangePlain(Sector &sector);
// Returns the data of the item: the address in the cache if the item fits one sector, else `buffer`, into which it is
// copied.
const std::uint8_t *ReadPlain(Sector first, std::int32_t size, std::uint8_t *buffer = nullptr);

// ---- versions of records and blocks ----------------------------------------------------------------------------

enum VersionKind : std::int16_t { RecordVersion = 1, BlockVersion = 2 };

struct VersionHead {
  std::int32_t length = 0;
  std::int16_t kind = 0;
  std::int16_t number = 0; // of the register or block
  std::int32_t seqnr = 0;
  std::int16_t compnr = 0;
};
// The place of a sector in the chain has 16 bits, so no version can be longer.
constexpr std::int32_t LargestVersion = 492 + 32766 * 506;

// Stores a new version. It gets the next seqnr, unless `seqnr` is given.
Sector StoreVersion(VersionKind kind, std::int16_t number, const std::vector<std::uint8_t> &data,
                    std::int32_t seqnr = 0);
// Stores a new version and frees the one before. The last sectors of the old version are used again if their data has
// not changed. So when only a mark in a document changes, its rows are not written again.
Sector ReplaceVersion(Sector before, VersionKind kind, std::int16_t number, const std::vector<std::uint8_t> &data,
                      std::int32_t seqnr = 0);
// Reads the whole version, or its first `most` bytes.
VersionHead ReadVersion(Sector first, std::vector<std::uint8_t> &data, std::int32_t most = LargestVersion);
VersionHead ReadVersionHead(Sector first);
void ReleaseVersion(Sector first);

// For code that searches the file for versions without the trees. BeginsVersion tells whether a version begins in the
// sector. The other two functions read its head, and its part of the data.
bool BeginsVersion(const std::uint8_t *sector);
VersionHead VersionHeadIn(const std::uint8_t *sector);
struct VersionPiece {
  Sector next;
  std::int16_t place; // in the chain, from 1
  const std::uint8_t *data;
  std::int32_t room;
};
VersionPiece VersionPieceIn(const std::uint8_t *sector, bool first);

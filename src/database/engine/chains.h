// What is longer than a sector, or may become so, is a chain: every sector names the next.
//
// Plain items are the engine's own: nodes of trees and lists. Versions are records and settings blocks; each
// sector of theirs also tells its place in the chain, and the first one what it is, so that they can be found
// again in a file whose trees are lost.
#pragma once

#include "database/engine/state.h"

constexpr Sector EndOfVersion = 0xFFFFFFFE; // in place of the next sector; plain items end with NoSector
constexpr bool EndsChain(Sector next) { return next >= EndOfVersion; }

// ---- plain items ---------------------------------------------------------------------------------------------

constexpr std::int32_t PlainRoom = 504; // in the first sector

// Addresses are valid until the next call that touches a sector.
Sector StorePlain(const std::uint8_t *data, std::int32_t size);
void ReleasePlain(Sector first, std::int32_t size);
// Of one sector: to write into; see ChangeSector.
std::uint8_t *ChangePlain(Sector &sector);
// The data, in place where one sector holds it, else in the buffer.
const std::uint8_t *ReadPlain(Sector first, std::int32_t size, std::uint8_t *buffer = nullptr);

// ---- versions of records and blocks ----------------------------------------------------------------------------

enum VersionKind : std::int16_t { RecordVersion = 1, BlockVersion = 2 };

struct VersionHead {
  std::int32_t length = 0;
  std::int16_t kind = 0;
  std::int16_t number = 0; // register or block
  std::int32_t seqnr = 0;
  std::int16_t compnr = 0;
};
// Places are counted in 16 bits.
constexpr std::int32_t LargestVersion = 492 + 32766 * 506;

// With the next seqnr, unless the version brings its own.
Sector StoreVersion(VersionKind kind, std::int16_t number, const std::vector<std::uint8_t> &data,
                    std::int32_t seqnr = 0);
// Gives the other one up, but for its last sectors when they hold the same: a mark in a document leaves its rows alone.
Sector ReplaceVersion(Sector before, VersionKind kind, std::int16_t number, const std::vector<std::uint8_t> &data,
                      std::int32_t seqnr = 0);
// Reads all of it, or its begin.
VersionHead ReadVersion(Sector first, std::vector<std::uint8_t> &data, std::int32_t most = LargestVersion);
VersionHead ReadVersionHead(Sector first);
void ReleaseVersion(Sector first);

// For those who look for versions without the trees: whether a sector of the file begins one, and where its link,
// place and data stand.
bool BeginsVersion(const std::uint8_t *sector);
VersionHead VersionHeadIn(const std::uint8_t *sector);
struct VersionPiece {
  Sector next;
  std::int16_t place; // from 1
  const std::uint8_t *data;
  std::int32_t room;
};
VersionPiece VersionPieceIn(const std::uint8_t *sector, bool first);

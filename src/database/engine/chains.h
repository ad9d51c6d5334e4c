// Data that is longer than a sector is stored in a chain of sectors, each of which names the next one.
//
// There are two kinds of chains. A "plain item" is a node of a tree or list. A "version" is a stored copy of a record
// or of settings. The sectors of a version are numbered, and the first one names the register or settings. So the
// program can find records in a damaged file even if the trees are lost.
#pragma once

#include "database/engine/state.h"

// A stored copy of a record is called a version. Its last sector has this in place of the position of the next one.
constexpr Sector EndOfVersion = 0xFFFFFFFE;
constexpr bool EndsChain(Sector next) { return next >= EndOfVersion; }

// ---- plain items ---------------------------------------------------------------------------------------------

constexpr std::int32_t PlainRoom = 504; // bytes of data in the first sector of a node

// These functions store nodes of trees and lists. Returned addresses are valid until a sector is read or changed again.
Sector StorePlain(const std::uint8_t *data, std::int32_t size);
void ReleasePlain(Sector first, std::int32_t size);
// Returns the data of a node that fits one sector, for the caller to change. This may move the node to another sector:
// then `sector` is set to the new one.
std::uint8_t *ChangePlain(Sector &sector);
// Returns the data of a node. If it is longer than one sector, it is copied into `buffer`.
const std::uint8_t *ReadPlain(Sector first, std::int32_t size, std::uint8_t *buffer = nullptr);

// ---- versions of records and blocks ----------------------------------------------------------------------------

enum VersionKind : std::int16_t { RecordVersion = 1, BlockVersion = 2 };

struct VersionHead {
  std::int32_t length = 0;
  std::int16_t kind = 0;
  std::int16_t number = 0; // number of the register or of the settings
  std::int32_t seqnr = 0;
  std::int16_t compnr = 0;
};
// Sectors are numbered with 16 bits, so a record cannot have more than 32,767 of them.
constexpr std::int32_t LargestVersion = 492 + 32766 * 506;

// Stores a record or settings. They get the next sequence number, unless `seqnr` is given.
Sector StoreVersion(VersionKind kind, std::int16_t number, const std::vector<std::uint8_t> &data,
                    std::int32_t seqnr = 0);
// Stores the record again, and frees its old sectors. Sectors at its end whose data is the same are used again. So if
// only a mark in an invoice changes, its rows are not written again.
Sector ReplaceVersion(Sector before, VersionKind kind, std::int16_t number, const std::vector<std::uint8_t> &data,
                      std::int32_t seqnr = 0);
// Reads the whole record, or its first `most` bytes.
VersionHead ReadVersion(Sector first, std::vector<std::uint8_t> &data, std::int32_t most = LargestVersion);
VersionHead ReadVersionHead(Sector first);
void ReleaseVersion(Sector first);

// These functions find records in a damaged file, by looking at every sector.
bool BeginsVersion(const std::uint8_t *sector); // whether a record begins in the sector
VersionHead VersionHeadIn(const std::uint8_t *sector);
// The part of a record that is in one sector.
struct VersionPiece {
  Sector next;
  std::int16_t place; // number of the sector within the record, from 1
  const std::uint8_t *data;
  std::int32_t room;
};
VersionPiece VersionPieceIn(const std::uint8_t *sector, bool first);

#include "database/records/blocks.h"

#include "blocks/CompanyBlock.h"
#include "blocks/FormatsBlock.h"
#include "blocks/traits.h"
#include "core/date.h"
#include "core/services.h"
#include "database/records/database.h"
#include "database/records/route.h"
#include "database/records/rules.h"

#include <algorithm>
#include <map>
#include <optional>
#include <string>

namespace {

struct CachedBlock {
  // Settings<T>() has returned references to these bytes, so they must stay at their address.
  OwnedHandle data;
  std::optional<std::int16_t> company; // the company that the data belong to; none: read them again before use
  bool remembered = false;             // changed in this cache, but not stored yet
};
// A local static, so that the cache is destroyed before the table of all Handles: the cache needs that table to free
// its data.
std::map<BlockNumber, CachedBlock> &Cache() {
  static std::map<BlockNumber, CachedBlock> cache;
  return cache;
}

void Copy(const void *from, std::int32_t fromSize, void *to, std::int32_t toSize) {
  const std::int32_t size = std::clamp(fromSize, 0, toSize);
  std::copy_n(static_cast<const std::byte *>(from), size, static_cast<std::byte *>(to));
  std::fill_n(static_cast<std::byte *>(to) + size, toSize - size, std::byte());
}

void Fill(BlockNumber number, CachedBlock &block, const void *data, std::int32_t size) {
  const BlockDesc *desc = FindBlockDesc(number);
  const std::int32_t wanted = desc && desc->fixed() ? desc->size : size;
  if (!block.data)
    block.data = OwnedHandle(M4NewHandle(wanted));
  else if (M4GetHandleSize(block.data.get()) != wanted)
    // Only settings with rows change their size. Their data can then move in memory.
    OM2SetSize(block.data.variable(), wanted);
  Copy(data, size, M4HandleData(block.data.get()), wanted);
  block.company = compnr;
}

// Copies the settings for the formats of numbers and dates into `formats`, which the program uses whenever it writes or
// reads a number or a date. Does nothing for other settings.
void FollowFormats(BlockNumber number, const void *data, std::int32_t size) {
  if (number != FormatsBlock::number) return;
  FormatsBlock block;
  Copy(data, size, &block, sizeof block);
  const bool grouping = formats.grouping; // set by the running report or export, not by the company
  formats = FormatsOf(block);
  formats.grouping = grouping;
}

CachedBlock &Current(BlockNumber number) {
  CachedBlock &block = Cache()[number];
  if (block.company == compnr) return block;
  if (DatabaseIsOpen()) {
    // All sessions use this cache, so it has to get the newest settings. A running report reads from an older snapshot
    // of the database: D4SelectView(nullptr) leaves that snapshot for a moment.
    DVP *const view = D4SelectView(nullptr);
    const OwnedHandle stored(Route().readBlock(number));
    D4SelectView(view);
    Fill(number, block, M4HandleData(stored.get()), M4GetHandleSize(stored.get()));
    FollowFormats(number, M4HandleData(block.data.get()), M4GetHandleSize(block.data.get()));
  } else {
    M4ErrorLogged("Settings " + std::to_string(number) + " are wanted while no database is open");
    if (!block.data) Fill(number, block, nullptr, 0);
    block.company.reset();
  }
  return block;
}

} // namespace

const void *BlockLoad(BlockNumber number) { return M4HandleData(Current(number).data.get()); }
Handle BlockRows(BlockNumber number) { return Current(number).data.get(); }
void *BlockToChange(BlockNumber number) {
  CachedBlock &block = Current(number);
  block.remembered = true;
  return M4HandleData(block.data.get());
}

void ReadBlock(BlockNumber number, void *buffer, int size) {
  const OwnedHandle stored(Route().readBlock(number));
  Copy(M4HandleData(stored.get()), M4GetHandleSize(stored.get()), buffer, size);
  FollowFormats(number, buffer, size);
}
void ReadBlockHandle(BlockNumber number, Handle &rows) {
  M4DisposeHandle(rows);
  rows = Route().readBlock(number);
}
int StoreBlock(BlockNumber number, void *buffer, int size) {
  return Route().storeBlock(number, buffer, size, SettingsStore::byRules);
}
int StoreEditedSettings(BlockNumber number, void *data, std::int32_t size) {
  return Route().storeBlock(number, data, size, SettingsStore::byEditor);
}
void StoreBlockHandle(BlockNumber number, Handle rows) {
  Route().storeBlock(number, M4HandleData(rows), M4GetHandleSize(rows), SettingsStore::unchecked);
}

std::uint32_t timesForgotten = 0;

void ForgetBlocks() {
  ++timesForgotten;
  for (auto &[number, block] : Cache()) block.company.reset();
}
void ForgetBlocksOfOthers() {
  if (!IsClient()) return;
  for (auto &[number, block] : Cache())
    if (!IsKeptByClients(number)) block.company.reset();
}
// Returns the company's formats for numbers and dates. Formats that it has not set get the usual values.
FormatSettings FormatsOf(const FormatsBlock &block) {
  const bool isChosen = !block.DecimalSep.empty() || !block.DateSep.empty() || !block.ThousandSep.empty();
  const bool hasDates =
      !block.DateSep.empty() || block.DateOrder || block.LongYear || block.DayWidth || block.MonthWidth;
  const FormatSettings usual{.dateSeparator = "/", .fourDigitYear = 1};
  return {.dateSeparator = hasDates ? block.DateSep : usual.dateSeparator,
          .decimalSeparator = block.DecimalSep.empty() ? usual.decimalSeparator : block.DecimalSep,
          .thousandsSeparator = isChosen ? block.ThousandSep : usual.thousandsSeparator,
          .dateOrder = block.DateOrder,
          .fourDigitYear = hasDates ? block.LongYear : usual.fourDigitYear,
          .dayWidth = block.DayWidth,
          .monthWidth = block.MonthWidth};
}
void UseCompanyFormats() {
  if (DatabaseIsOpen()) FollowFormats(FormatsBlock::number, BlockLoad(FormatsBlock::number), sizeof(FormatsBlock));
}
void CacheBlock(BlockNumber number, const void *data, std::int32_t size) {
  CachedBlock &block = Cache()[number];
  if (data != M4HandleData(block.data.get())) Fill(number, block, data, size);
  block.company = compnr;
  block.remembered = false;
  FollowFormats(number, data, size);
}
Handle RememberedBlock(BlockNumber number) {
  const auto found = Cache().find(number);
  if (found == Cache().end() || !found->second.remembered || found->second.company != compnr) return {};
  const Handle data = found->second.data.get();
  return M4HandleFrom(M4HandleData(data), M4GetHandleSize(data));
}
void StoreRememberedBlocks() {
  if (IsClient()) return; // settings of a client are stored by its server
  for (auto &[number, block] : Cache())
    if (std::exchange(block.remembered, false) && block.company == compnr)
      StoreBlock(number, M4HandleData(block.data.get()), M4GetHandleSize(block.data.get()));
}

bool IsKeptByClients(BlockNumber number) { return std::ranges::count(BlockTrait::kept, number) > 0; }

str255 CompanyName() { return DatabaseIsOpen() ? str255(Settings<CompanyBlock>().Name) : str255(); }
std::int16_t GetCountryCode() { return DatabaseIsOpen() ? Settings<CompanyBlock>().CountryCode : 0; }

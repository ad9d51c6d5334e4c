// The cache of settings blocks. Settings are read all the time, so a block is read once and then kept. The cache stays
// current because every store of a block updates it. A client keeps the most important blocks for as long as it runs,
// which is why they can be changed only while nobody else is logged in.
#pragma once

#include "blocks/FormatsBlock.h"
#include "core/date.h"
#include "core/handle.h"
#include "definitions/descriptions.h"

// Drops all cached blocks, so that each is read again when it is needed next: after a database was opened, and after an
// import has changed settings.
void ForgetBlocks();
// Counts the calls of ForgetBlocks. Code that remembers other things about the company compares this number, and
// forgets them when it has changed.
extern std::uint32_t timesForgotten;
// Called in a client between two actions of its user. Drops the blocks that other users may have changed meanwhile, but
// not those that clients keep (IsKeptByClients).
void ForgetBlocksOfOthers();
// Puts a block that has just been stored into the cache. The store calls of a client use it, too.
void CacheBlock(BlockNumber number, const void *data, std::int32_t size);
// Restores the company's formats for dates and numbers, which a report or export may have replaced by its own.
void UseCompanyFormats();
FormatSettings FormatsOf(const FormatsBlock &block);
// Settings that rules changed by BlockToChange are stored only when the database closes, before a backup and at the end
// of an import. Until then RememberedBlock returns a copy of them; afterwards it returns none.
Handle RememberedBlock(BlockNumber number);
void StoreRememberedBlocks();

// Stores a settings block from the window that has it locked, and releases the lock. Fields that the user has not
// changed keep the values that are stored by then. Returns the same as StoreBlock, which leaves locks alone.
int StoreEditedSettings(BlockNumber number, void *data, std::int32_t size);

// Whether all clients keep the block in their cache for as long as they run.
bool IsKeptByClients(BlockNumber number);

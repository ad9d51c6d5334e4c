// A cache of the company's settings, as the program reads them all the time. Storing settings also updates the cache. A
// client keeps the most important settings for as long as it runs, which is why they can be changed only while nobody
// else is logged in.
#pragma once

#include "blocks/FormatsBlock.h"
#include "core/date.h"
#include "core/handle.h"
#include "definitions/descriptions.h"

// Drops all settings from the cache, so that they are read again when they are needed next. Called after a database was
// opened, and after an import has changed settings.
void ForgetBlocks();
// Counts the calls of ForgetBlocks. Other caches remember this number. When it has changed, they are out of date, too.
extern std::uint32_t timesForgotten;
// Called in a client between two actions of its user. Drops the settings that other users may have changed meanwhile,
// but not those that clients keep (IsKeptByClients).
void ForgetBlocksOfOthers();
// Puts settings that have just been stored into the cache. A client calls this when its server has stored them.
void CacheBlock(BlockNumber number, const void *data, std::int32_t size);
// Restores the company's formats for dates and numbers, which a report or export may have replaced by its own.
void UseCompanyFormats();
FormatSettings FormatsOf(const FormatsBlock &block);
// Some settings, such as the last number used, are at first only changed in the cache (BlockToChange in records.h).
// RememberedBlock returns a copy of such changed settings, or null if they are unchanged. StoreRememberedBlocks stores
// them: when the database closes, before a backup, and at the end of an import.
Handle RememberedBlock(BlockNumber number);
void StoreRememberedBlocks();

// Stores the settings that a user has edited in a window, and releases the lock of the window. Only the fields that he
// has changed are stored: the program may have updated the others meanwhile. Returns 0, or an error as StoreBlock does.
int StoreEditedSettings(BlockNumber number, void *data, std::int32_t size);

// Whether all clients keep these settings in their cache for as long as they run.
bool IsKeptByClients(BlockNumber number);

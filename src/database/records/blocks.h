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
// How often the cached settings were dropped. Other caches compare this number: if it has changed, they drop their
// content, too.
extern std::uint32_t timesForgotten;
// Called in a client between two actions of its user. Settings that other users may have changed are then read again
// when they are needed.
void ForgetBlocksOfOthers();
// Puts settings that have just been stored into the cache. A client calls this when its server has stored them.
void CacheBlock(BlockNumber number, const void *data, std::int32_t size);
// Restores the company's formats for dates and numbers, which a report or export may have replaced by its own.
void UseCompanyFormats();
FormatSettings FormatsOf(const FormatsBlock &block);
// Returns a copy of settings that were changed in memory, but not stored in the database yet, such as the last number
// used. Returns null if there is no such change.
Handle RememberedBlock(BlockNumber number);
// Stores all settings that were changed in memory, but not in the database yet. Called when the database closes, before
// a backup, and after an import.
void StoreRememberedBlocks();

// Stores the fields that a user has changed in a settings window, and releases its lock. Returns 0, or an error as
// StoreBlock does.
int StoreEditedSettings(BlockNumber number, void *data, std::int32_t size);

// Whether all clients keep these settings in their cache for as long as they run.
bool IsKeptByClients(BlockNumber number);

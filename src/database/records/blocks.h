// The cache of settings blocks. Everybody reads settings all the time, so a block is read once and then kept.
// It stays current because every store goes through here; a client sees what others change when it opens the database
// again, which is why some blocks can be changed only while nobody else is logged in.
#pragma once

#include "core/handle.h"
#include "definitions/descriptions.h"

// Every block is read again when it is needed next: after opening, and when an import has changed what it means.
void ForgetBlocks();
// Puts in what has just been stored. Also a client's way to store calls it.
void CacheBlock(BlockNumber number, const void *data, std::int32_t size);
// Writes what rules remembered (BlockToChange).
void StoreRememberedBlocks();

// Whether all clients keep it for as long as they run.
bool IsKeptByClients(BlockNumber number);

// The cache of settings blocks. Everybody reads settings all the time, so a block is read once and then kept.
// It stays current because every store goes through here; a client keeps the most important ones for as long as it runs,
// which is why they can be changed only while nobody else is logged in.
#pragma once

#include "blocks/FormatsBlock.h"
#include "core/date.h"
#include "core/handle.h"
#include "definitions/descriptions.h"

// Every block is read again when it is needed next: after opening, and when an import has changed what it means.
void ForgetBlocks();
// Goes up each time: what else was found out about the company may hold no more, either.
extern std::uint32_t timesForgotten;
// In a client, between two things that its user does: those that others may have changed meanwhile.
void ForgetBlocksOfOthers();
// Puts in what has just been stored. Also a client's way to store calls it.
void CacheBlock(BlockNumber number, const void *data, std::int32_t size);
// Puts in force how the company writes dates and numbers, whatever a run has made of that.
void UseCompanyFormats();
FormatSettings FormatsOf(const FormatsBlock &block);
// What rules remembered (BlockToChange) is written now and then. Until then it is here: none when all is stored.
Handle RememberedBlock(BlockNumber number);
void StoreRememberedBlocks();

// From a window that has locked them: what its user has left as he was given it stays as it is stored now, and the lock
// goes. Answers as StoreBlock does, whose stores leave the lock to its owner.
int StoreEditedSettings(BlockNumber number, void *data, std::int32_t size);

// Whether all clients keep it for as long as they run.
bool IsKeptByClients(BlockNumber number);

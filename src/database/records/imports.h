// The text import that is under way, for the rules of the records that it stores.
#pragma once

#include <functional>
#include <string_view>

// Settings blocks are stored as they come.
extern bool textImportRuns;
// The file is the backup of a whole company. Everything that a record refers to comes too, and what was posted comes as
// it was posted: rules make up nothing that is missing, and only count again what no backup holds, such as balances.
extern bool restoringBackup;
// The record comes from another program, and was worked out here as if somebody had typed it: its order has yet to hear of
// it. In Ovrin's own files the orders tell what has become of them.
extern bool sentByOthers;
// The record came without a number and has the next one here: no document that came earlier can have meant it.
extern bool numberedHere;

// Work for the end of the import, when everything has been read: a credit note may stand before its invoice.
void AtImportEnd(std::function<void()> work);
// The user is told at the end, once, however often it happened. Details stand behind the message, each once:
// `Created during the import: customers, items`.
void TellAtImportEnd(int message, std::string_view detail = {});

// For the import itself, which ends with both of them.
void DoWorkOfImport();                  // in the hold of the import
void ShowMessagesOfImport(bool stored); // none when nothing of it was kept

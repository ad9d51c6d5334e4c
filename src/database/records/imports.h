// The state of the text import that is running. The rules of the imported records ask for it.
#pragma once

#include <functional>
#include <string_view>

// A text import is running. It stores settings blocks without checking them.
extern bool textImportRuns;
// The file is the backup of a whole company. It has everything that its records refer to, and the ledger rows
// as they were posted. So rules do not fill in anything that is missing. They only work out what no backup
// holds, such as balances.
extern bool restoringBackup;
// The record comes from another program, and its fields were filled in here as if a user had typed them. So the rules
// also update the order that the document belongs to. In files written by Ovrin itself, the orders are up to date
// already.
extern bool sentByOthers;
// The record came without a number and got the next free one here. So no document that was imported
// earlier can refer to it.
extern bool numberedHere;

// Runs `work` at the end of the import, when all records have been read: a credit note may stand before its invoice.
void AtImportEnd(std::function<void()> work);
// Shows the message once, at the end of the import, however often this was called. The details are listed behind the
// message, each once: `Created during the import: customers, items`.
void TellAtImportEnd(int message, std::string_view detail = {});

// Called by the import itself when it ends.
void DoWorkOfImport();                  // runs the work of AtImportEnd, in the hold of the import
void ShowMessagesOfImport(bool stored); // shows the messages of TellAtImportEnd, if the import was stored

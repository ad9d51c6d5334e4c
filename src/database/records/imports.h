// The state of the running text import, for the business rules of the imported records.
#pragma once

#include <functional>
#include <string_view>

// Whether a text import is running. It stores settings without checking them.
extern bool textImportRuns;
// Whether the file is the backup of a whole company. It has everything that its records refer to, and the ledger rows
// as they were posted. So business rules fill in nothing. They only work out what no backup has, such as balances.
extern bool restoringBackup;
// Whether the record comes from another program than Ovrin. Then the business rules also update the order that the
// imported document belongs to, as if a user had typed the document. In files of Ovrin, the orders are up to date
// already.
extern bool sentByOthers;
// Whether the record had no number in the file, and got the next free one during the import. Then no document that was
// imported earlier can refer to it.
extern bool numberedHere;

// Runs `work` at the end of the import, when all records have been read: a credit note may stand before its invoice.
void AtImportEnd(std::function<void()> work);
// Shows the message once, at the end of the import, however often this was called. The details are listed behind the
// message, each once: `Created during the import: customers, items`.
void TellAtImportEnd(int message, std::string_view detail = {});

// Called by the import itself when it ends.
void DoWorkOfImport();                  // runs the work of AtImportEnd, in the database transaction of the import
void ShowMessagesOfImport(bool stored); // shows the messages of TellAtImportEnd, if the import was stored

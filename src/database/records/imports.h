// The state of the running text import, for the business rules of the imported records.
#pragma once

#include <functional>
#include <string_view>

// Whether a text import is running. It stores settings without checking them.
extern bool textImportRuns;
// Whether the file is the backup of a whole company. Business rules then only calculate what a backup does not contain,
// such as balances.
extern bool restoringBackup;
// Whether the record comes from another program than Ovrin. An imported invoice then also updates its sales order, as
// if a user had entered it.
extern bool sentByOthers;
// Whether the record had no number in the file, and got the next free one during the import. Then no document that was
// imported earlier can refer to it.
extern bool numberedHere;

// Runs `work` at the end of the import, when all records have been read: a credit note may stand before its invoice.
void AtImportEnd(std::function<void()> work);
// Shows the message once, at the end of the import, however often this was called. The details are listed behind the
// message, each once: `Created during the import: customers, items`.
void TellAtImportEnd(int message, std::string_view detail = {});

// At the end of an import, runs the functions that were passed to AtImportEnd, still in its database transaction.
void DoWorkOfImport();
// At the end of an import, shows the messages that were passed to TellAtImportEnd, if the import was stored.
void ShowMessagesOfImport(bool stored);

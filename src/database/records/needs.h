// Functions that src/database/records calls, but that other folders define, as they are built on this one
// (docs/architecture.md). Tests that do not link those folders get them from tests/support/needs.cpp.
#pragma once

#include "core/text.h"
#include "definitions/descriptions.h"
#include "definitions/needs.h" // for PollUserBreak

#include <cstdint>

// ---- windows ------------------------------------------------------------------------------------------------------

// Shows the message with this number (0: none), followed by `text`. While the server handles a client's request,
// nothing is shown at the server: the message goes back with the reply, and the client shows it.
void ShowErrorMessage(int number, std::string_view text = {});
inline void ShowLangMessage(int number) { ShowErrorMessage(number); }

// The field or cell that the last failed check has named. `field` is an offset in the record, and `column` an offset in
// the row.
struct ErrorPosition {
  std::int16_t field = 0, row = 0, column = 0;
};
extern ErrorPosition errorPosition;
// Both show the message (0: none), set `errorPosition` and return -1, so that a check can end with `return
// SetFieldError(...)`. rules.h has forms that take a member such as `&InvoiceVc::CustCode` instead of an offset.
int SetFieldError(int message, std::string_view text, int field);
int SetCellError(int message, std::string_view text, int rowsField, int row, int column);

bool LoginDialog();          // false: the user gave up
bool OpenDatabaseDialog();   // opens or creates a database; false: the user gave up
bool AskAllWindowsToClose(); // stops at the first window that refuses, and returns false
void CloseAllWindows();      // without asking
void EnterServerModule();    // logs out the user, and goes on as a server
void RefreshDesktop();       // takes the fonts from the settings, and repaints all windows

// ---- ledger -------------------------------------------------------------------------------------------------------

bool InitOnDatabaseOpen(); // false: the database cannot be used
// Gives a document that has no number yet the next one of its number series. Returns false if the series has none left.
bool GiveNextNumber(Register number, void *document);
// Whether the document's number is in a series that is valid on its date. True for registers without number series.
bool HasNumberOfItsDay(Register number, const void *document);

// ---- network ------------------------------------------------------------------------------------------------------

bool ConnectToServer(); // connects, logs in and calls OpenDatabase
void EndRemoteSession();
int CountSessions(); // how many clients are logged in
void DropClients();  // disconnects all clients before the database closes
class RecordCalls;
RecordCalls &ServerRecords(); // sends each call to the server (route.h)

// ---- exchange -----------------------------------------------------------------------------------------------------

// Replaces the codes in an imported record by those that the conversion table lists for them.
void TranslateRecordCodes(Register number, void *record);

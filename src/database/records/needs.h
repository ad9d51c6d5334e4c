// What the record layer, and the rules that it calls, need of the rooms above it. They define these functions.
// In tests without those rooms tests/support/needs.cpp does.
#pragma once

#include "core/text.h"
#include "definitions/descriptions.h"
#include "definitions/needs.h" // PollUserBreak

#include <cstdint>

// ---- windows ------------------------------------------------------------------------------------------------------

// Shows the language text of the number (0: none) followed by the text. While a client is served nothing is shown
// here: number and text go back with the reply, and the client shows them.
void ShowErrorMessage(int number, std::string_view text = {});
inline void ShowLangMessage(int number) { ShowErrorMessage(number); }

// The place that the last refusing check named, by its offsets in the record: a field, or a cell of its rows.
struct ErrorPosition {
  std::int16_t field = 0, row = 0, column = 0;
};
extern ErrorPosition errorPosition;
// They show the message (0: none), remember the place and answer -1, so that a check ends with `return
// SetFieldError(...)`. Typed forms stand in rules.h.
int SetFieldError(int message, std::string_view text, int field);
int SetCellError(int message, std::string_view text, int rowsField, int row, int column);

bool LoginDialog();          // false: the user gave up
bool OpenDatabaseDialog();   // opens or creates a database; false: the user gave up
bool AskAllWindowsToClose(); // false: one refused, and the rest stay open
void CloseAllWindows();      // without asking
void EnterServerModule();    // the program shows its status as a server and nobody is logged in here
void RefreshDesktop();       // fonts, module menu and tool bars follow the settings

// ---- ledger -------------------------------------------------------------------------------------------------------

bool InitOnDatabaseOpen(); // false: the database cannot be used
// The next number of its series, for a document that asks for it. False: there is none.
bool GiveNextNumber(Register number, void *document);
bool HasNumberOfItsDay(Register number, const void *document); // in a series that holds then; true without any series

// ---- network ------------------------------------------------------------------------------------------------------

bool ConnectToServer(); // connects, logs in and calls OpenDatabase
void EndRemoteSession();
int CountSessions(); // how many clients are logged in
void DropClients();  // the database is about to close
class RecordCalls;
RecordCalls &ServerRecords(); // route.h

// ---- exchange -----------------------------------------------------------------------------------------------------

// The codes of an imported record, by the conversion table.
void TranslateRecordCodes(Register number, void *record);

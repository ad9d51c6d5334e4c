// A test may link src/windows, for example, without src/ledger, which defines some functions that src/windows calls.
// These are simple replacements for such functions. They are weak: a test that links the real function uses that one.
#include "core/needs.h"
#include "core/services.h"
#include "core/userbreak.h"
#include "database/engine/needs.h"
#include "database/network/needs.h"
#include "database/records/needs.h"
#include "definitions/compiler/needs.h"
#include "definitions/needs.h"
#include "definitions/script/needs.h"
#include "output/needs.h"
#include "support/messages.h"
#include "windows/jobs/needs.h"
#include "windows/needs.h"

#include <cstdlib>

// A linker takes an ordinary definition in preference to a weak one and reports no duplicate.
// `shownMessages` below is an ordinary definition, so a second one elsewhere would be a link
// error.
#define STAND_IN __attribute__((weak))

// The number is kept in the text, as in "text 12", so a test can tell which text was asked for.
// Number 0 gives an empty text.
STAND_IN str255 GetLangText(int number) { return number == 0 ? str255() : str255("text " + std::to_string(number)); }
STAND_IN str255 CurrentUserCode() { return {}; }
STAND_IN bool RunsAsServer() { return false; }

STAND_IN bool IsSmallEdition() { return false; }
// The window number doubles as the number on the desktop, so the two can be compared directly.
STAND_IN desk::WindowId WindowOnDesktop(int window) { return window; }
STAND_IN void ShowLogEntry(std::string_view) {}
STAND_IN void CashRegisterPrinterCommand(int, int) {}

STAND_IN std::int16_t GetCountryCode() { return 0; }
STAND_IN str255 AmountInWords(const m4val &, FieldType) { return {}; }
// Does not look for a key or click itself: it reports a break only once something has set
// `userBreak`.
STAND_IN bool PollUserBreak() { return userBreak; }
STAND_IN bool FitsOpenCompany(const Layout &) { return true; }
STAND_IN bool FollowNewDescriptions() { return true; }
STAND_IN bool HasStoredInCompany(const Layout &) { return false; }
STAND_IN bool IsSectionOfTextFiles(std::string_view) { return false; }
STAND_IN void SetReportDatesToToday() {}
STAND_IN void BeginRunOfScript() {}
STAND_IN void EndReportOfScript() {}

STAND_IN bool IsKeyMaintained(Register, std::string_view, const void *) { return true; }
STAND_IN bool OfferRawExport() { return true; }

// Messages are kept in the order in which they were shown. Nothing here empties the list, so a
// test that counts messages has to clear it first.
std::vector<ShownMessage> shownMessages;
STAND_IN ErrorPosition errorPosition;

// The text is copied into a string, because the view may refer to a temporary that is gone when
// the test looks at the list.
STAND_IN void ShowErrorMessage(int number, std::string_view text) {
  shownMessages.push_back({number, std::string(text)});
}
// Message 0 records the position without showing anything. The result is -1 in both cases.
STAND_IN int SetFieldError(int message, std::string_view text, int field) {
  if (message) ShowErrorMessage(message, text);
  // The whole position is replaced, so the row and column of an earlier cell error do not remain.
  errorPosition = {static_cast<std::int16_t>(field)};
  return -1;
}
STAND_IN int SetCellError(int message, std::string_view text, int rowsField, int row, int column) {
  // This has to come first: it overwrites the whole position, and would wipe out a row and column
  // set before it. SetCellError(0, "", 7, 2, 4) shows no message and leaves field 7, row 2, column
  // 4.
  SetFieldError(message, text, rowsField);
  errorPosition.row = static_cast<std::int16_t>(row);
  errorPosition.column = static_cast<std::int16_t>(column);
  return -1;
}
STAND_IN str255 GetRecordKeyText(Register, const void *) { return {}; }
STAND_IN std::pair<tLongDate, tLongDate> FiscalYearOf(const tLongDate &) { return {}; }
STAND_IN Recid FindTransaction(std::string_view) { return NoRecord; }
STAND_IN void RunListOperation(int, Register, std::span<const Recid>) {}
STAND_IN Recid CreateRecordFrom(CreateFrom::Kind, Recid) { return NoRecord; }
STAND_IN void WorkOutRecord(CreateFrom::Kind, void *) {}
STAND_IN bool PrintDocument(int, Register, void *) { return true; }
STAND_IN bool CheckLogin(str255 &, std::string_view) { return true; }
STAND_IN void ImportTextFileDialog() {}
STAND_IN bool LoginDialog() { return true; }
STAND_IN bool OpenDatabaseDialog() { return false; }
STAND_IN bool AskAllWindowsToClose() { return true; }
STAND_IN void CloseAllWindows() {}
STAND_IN void EnterServerModule() {}
STAND_IN void RefreshDesktop() {}

// These questions about rights, and those from MayChangeRegister to MayRunAnyImport, are answered
// with yes, so a test meets a refusal only if it links real rules.
STAND_IN bool MayRunReport(int) { return true; }
STAND_IN bool MayRunDocument(int) { return true; }
STAND_IN bool MayRunBatchJob(int, const RcVc &) { return true; }
STAND_IN void ShowProgressText(std::string_view) {}
STAND_IN void CloseProgressWindow() {}
STAND_IN void QuitProgram() {}
STAND_IN std::optional<RequestClass> ClassOfOwnJob() { return {}; }
STAND_IN bool IsQuitting() { return false; }
STAND_IN bool MayChangeRegister(Register) { return true; }
STAND_IN bool HasRightToRegister(Register) { return true; }
STAND_IN bool MayChangeSettings(BlockNumber) { return true; }
STAND_IN bool MayRunAnyImport() { return true; }
STAND_IN void RestMenus(bool) {}
STAND_IN int OpenReportWindow(std::string_view, const RcVc &) { return 0; }
// The result is a reference, and there is no object here to refer to. A call therefore ends the
// test program at once instead of going on with a made-up object. ServerRecords does the same.
STAND_IN RcVc &ReportWindowSpec(int) { std::abort(); }
STAND_IN void ReportWritten(int) {}
STAND_IN void InvalidateWindow(int) {}
STAND_IN std::int32_t ReportTop(int) { return 0; }
STAND_IN void ScrollReport(int, std::int32_t, int, std::int32_t) {}
STAND_IN void ReportDrillDown(int, int, std::string_view, std::int32_t) {}

// Counts months from January 1980, which is 0: 1980 * 12 + 1 - 23761 = 0. March 2005 gives 24060 +
// 3 - 23761 = 302, and December 1979 gives -1. A date without a year also gives 0, the same as
// January 1980.
STAND_IN std::int16_t MonthIndex(const tLongDate &date) {
  return static_cast<std::int16_t>(date.year ? date.year * 12 + date.month - 23761 : 0);
}
// Unlike the questions about rights, this one is answered with no: without the real function, no
// date is open for change.
STAND_IN bool IsDateOpenForChange(const tLongDate &) { return false; }
STAND_IN bool CheckReportPeriod(RcVc &) { return true; }
STAND_IN bool CheckRunPeriod(RcVc &) { return true; }
STAND_IN tLongDate YearToDateStart(const RcVc &) { return {}; }

STAND_IN void OpenStatusWindow(std::string_view) {}
STAND_IN void CloseStatusWindow() {}
STAND_IN void ShowStatusText(std::string_view, int) {}
STAND_IN void WriteFormatSection() {}

STAND_IN bool InitOnDatabaseOpen() { return true; }
// Reports success but leaves the record as it is, so a test that needs a number has to fill it in.
STAND_IN bool GiveNextNumber(Register, void *) { return true; }
STAND_IN bool HasNumberOfItsDay(Register, const void *) { return true; }

STAND_IN bool ConnectToServer() { return false; }
STAND_IN void EndRemoteSession() {}
STAND_IN void DropClients() {}
STAND_IN int CountSessions() { return 0; }
STAND_IN RecordCalls &ServerRecords() { std::abort(); }

STAND_IN void TranslateRecordCodes(Register, void *) {}
STAND_IN void M4Log(int, std::string_view) {}
// Really ends the process. Static objects are destroyed by std::exit, but the local objects of the
// calling functions are not.
STAND_IN void M4Exit(int code) { std::exit(code); }

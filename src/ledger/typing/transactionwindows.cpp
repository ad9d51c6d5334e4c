// The window and the list of ledger transactions. A stored transaction is not changed but corrected
// (ledger/books/corrections.h). The list names transactions as reports do, such as INV.1234.
#include "classes/ledger.h"
#include "core/needs.h"
#include "ledger/books/corrections.h"
#include "ledger/books/references.h"
#include "ledger/door.h"
#include "ledger/records/periods.h"
#include "messages/Editing.h"
#include "texts/Menus.h"
#include "windows/frame/menus.h"
#include "windows/lists/lists.h"
#include "windows/records/corrections.h"
#include "windows/records/matrix.h"

namespace {

// ---- what may be changed --------------------------------------------------------------------------------------------

bool IsNew(Window window) { return WindowRecordState(window) == RecordState::newRecord; }

// The stored date decides, not the date on the screen: the user cannot open a transaction for changes by typing another
// date.
bool IsOpenForChange(Window window) {
  return IsNew(window) || IsDateOpenForChange(Loaded<TransactionVc>(window).TransDate);
}

bool MayEdit(Window window, TransactionVc &transaction, FieldRef field, bool show) {
  if (IsNew(window)) return true;
  if (!(field == &TransactionVc::Number)) {
    if (IsOpenForChange(window)) return true;
    if (field.isCell() && IsAddedRow(window, field.row)) return MayAddToCorrection(window, show);
    const bool isCorrected = field == &TransactionVc::TransDate && IsCorrected(window);
    if (isCorrected || !IsFixedOnceStored(transaction, field)) return true;
  }
  if (show) ShowLangMessage(msg::FixedOnceStored);
  return false;
}

// The rows that a correction has added can be deleted, except for the row that says who has made the correction, and
// when.
bool MayDeleteRow(Window window, TransactionVc &, int row) {
  return IsOpenForChange(window) || (IsAddedRow(window, row) && MatrixRowKind(window, row) != correctionRow);
}

// Makes the menu item "Add date row" grey if the language file says so.
void GreyDateRow(Window window, TransactionVc &) {
  constexpr int addDateRow = 3;
  if (!GetLangText(texts::Menus::TransactionMenuSwitch).empty()) EnableWindowMenuItem(window, addDateRow, false);
}

// ---- the list of transactions ---------------------------------------------------------------------------------------

void SearchFor(Window, TransactionVc &wanted, FieldRef, std::string_view typed) {
  const TransactionName name = ParseTransactionNumber(UpcasePStr(typed));
  wanted.SourceType = name.sourceType;
  wanted.Number = name.number;
}

str255 SearchedFor(Window, TransactionVc &wanted, FieldRef) {
  return wanted.SourceType ? TransactionNumberText(wanted) : str255();
}

int SearchedFields(Window window, TransactionVc &) {
  return WindowKeyName(window) == TransactionVc::By::Number.name ? 2 : 1;
}

} // namespace

std::span<const WindowRules> TransactionWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<TransactionVc>{
          .windowClass = TransactionClass,
          .mayEditField = MayEdit,
          .mayInsertRow = [](Window window, TransactionVc &, int) { return IsNew(window); },
          .mayDeleteRow = MayDeleteRow,
          .mayCloseRow = [](Window window, TransactionVc &, int row) { return MayStrikeOutRow(window, row); },
          .activated = GreyDateRow,
      },
      WindowRulesFor<TransactionVc>{
          .windowClass = TransactionListClass,
          .searchedFields = SearchedFields,
          .computedText = SearchedFor,
          .storeComputed = SearchFor,
          .computedColumn = TransactionNumberText,
      },
  };
  return rules;
}

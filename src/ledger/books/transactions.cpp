// Business rules of ledger transactions, simulations and account amounts (AccAmountVc), such as opening balances.
#include "ledger/books/transactions.h"

#include "blocks/LastNumbersBlock.h"
#include "database/records/importcounts.h"
#include "database/records/imports.h"
#include "ledger/books/corrections.h"
#include "ledger/books/entrytyping.h"
#include "ledger/books/ledgerchecks.h"
#include "ledger/books/ledgerrows.h"
#include "ledger/books/objects.h"
#include "ledger/door.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/vat.h"
#include "ledger/records/actions.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/newrows.h"
#include "ledger/records/numbers.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "messages/Import.h"
#include "messages/Ledger.h"
#include "messages/Posting.h"
#include "registers/AccAmountVc.h"
#include "registers/AccountVc.h"
#include "registers/SimulationVc.h"
#include "values/AccountKind.h"

#include <algorithm>

tLongDate lastTransactionDate;
tLongDate NextTransactionDate() { return lastTransactionDate.empty() ? Today() : lastTransactionDate; }

namespace {

void Complete(TransactionVc &transaction) {
  TakeFiscalYear(transaction);
  AddAmount(transaction, accountOfDifferences, -LedgerDifference(transaction), {.ownRow = true});
}

bool IsTaken(TransactionVc &transaction) {
  if (transaction.Number == -1) return false;
  TakeFiscalYear(transaction);
  return RecordExists(TransactionVc::number, &transaction);
}

// ---- checks ---------------------------------------------------------------------------------------------------------

// Sets the fiscal year (`SourceType`) by the date. If the year changes, the transaction gets a new number.
void KeepOrTakeFiscalYear(TransactionVc &transaction, const TransactionVc *stored) {
  // If the date has not changed, the fiscal year (`SourceType`) is kept: the settings may have other fiscal years now.
  const bool stays = stored && stored->TransDate == transaction.TransDate && transaction.Number != -1;
  stays ? void(transaction.SourceType = stored->SourceType) : TakeFiscalYear(transaction);
  if (!stored || transaction.SourceType == stored->SourceType) return;
  transaction.Number = -1;
  // A reference without a fiscal year (`RefSourceType`) means the year of this transaction. This transaction has just
  // moved to another year, so its old year is now stored in the reference.
  for (TransactionVc::Row &row : RowsOf(transaction))
    if (row.RowKind == TransactionRow::refersTo)
      if (auto &reference = RowAs<TransactionVc::RefersToRow>(row); !reference.RefSourceType)
        reference.RefSourceType = stored->SourceType;
}

// A row of kind `change` says on which day the transaction was corrected, and which date it had before (IndexDate). The
// window fills in both dates. If another program has sent the row, they are filled in here.
void CompleteDateRows(TransactionVc &transaction, const TransactionVc &stored) {
  const auto rows = RowsOf(transaction);
  for (TransactionVc::Row &row : rows.subspan(std::min(rows.size(), RowsOf(stored).size()))) {
    if (row.RowKind != TransactionRow::change) continue;
    auto &change = RowAs<TransactionVc::ChangeRow>(row);
    if (change.FirstDate.empty()) change.FirstDate = Today();
    change.IndexDate = stored.TransDate;
  }
}

int ValidateTransaction(TransactionVc &transaction, const TransactionVc *stored, Occasion) {
  // The transaction looks as if it was posted from a document, such as an invoice. Users cannot add such transactions.
  if (!stored && transaction.SourceType > LastFiscalYearHandle)
    return SetFieldError(msg::PostingOfDocument, &TransactionVc::SourceType);
  KeepOrTakeFiscalYear(transaction, stored);
  if (const int error = CheckNumberAndDate(transaction, stored)) return error;
  if (const int error = CheckStoredDate(stored)) return error;
  if (transaction.SourceType == NoFiscalYear)
    return SetFieldError(msg::DateOutsideFiscalYears, &TransactionVc::TransDate);
  if (const int error = stored ? CheckCorrection(transaction, *stored) : 0) return error;
  if (stored) CompleteDateRows(transaction, *stored);
  if (const int error = CheckRows(transaction, stored)) return error;
  return CheckBalance(transaction);
}

int ValidateSimulation(SimulationVc &simulation, const SimulationVc *stored, Occasion) {
  if (const int error = CheckNumberAndDate(simulation, stored)) return error;
  if (const int error = CheckRows(simulation, stored)) return error;
  return CheckBalance(simulation);
}

int ValidateAmounts(AccAmountVc &amounts, const AccAmountVc *stored, Occasion) {
  if (const int error = CheckNumberAndDate(amounts, stored)) return error;
  if (const int error = CheckStoredDate(stored)) return error;
  return CheckRows(amounts, stored);
}

// Shows a message if the opening balances of a day do not balance. They may be entered in several records.
void TellDifference(AccAmountVc &amounts, Recid) {
  // Amounts with objects, such as a department, are already part of the account's total.
  if (!amounts.Objects.empty() || amounts.SimFlag) return;
  m4val difference;
  for (const auto &other : Walk<AccAmountVc>())
    if (other->TransDate == amounts.TransDate && other->Objects.empty() && !other->SimFlag)
      difference += LedgerDifference(*other);
  if (!difference.isZero()) ShowErrorMessage(msg::AmountsDoNotBalance, M4ValToText(difference, 2));
}

bool MayDelete(const TransactionVc &transaction, bool show) {
  const tLongDate &date = transaction.TransDate;
  if (transaction.Number == -1 || IsDateOpenForChange(date) || MayDeleteByDate(date)) return true;
  if (show) ShowLangMessage(msg::RecordNeeded);
  return false;
}

// ---- after a transaction is stored ----------------------------------------------------------------------------------

// If a row refers to another transaction, the other transaction gets a row that refers back to this one.
void AddBackReferences(const TransactionVc &transaction) {
  for (const TransactionVc::Row &row : RowsOf(transaction)) {
    if (row.RowKind != TransactionRow::refersTo) continue;
    const auto &reference = RowAs<const TransactionVc::RefersToRow>(row);
    auto other = Find<TransactionVc>(reference.RefSourceType ? reference.RefSourceType : transaction.SourceType,
                                     reference.RefNumber);
    if (!other || (other->SourceType == transaction.SourceType && other->Number == transaction.Number)) continue;
    const auto isKnown = [&](const TransactionVc::Row &known) {
      const auto &back = RowAs<const TransactionVc::ReferredByRow>(known);
      return known.RowKind == TransactionRow::referredBy && back.RefNumber == transaction.Number &&
             back.RefSourceType == transaction.SourceType;
    };
    if (std::ranges::any_of(other.rows(), isKnown)) continue;
    const TransactionVc::ReferredByRow back = {
        .RefNumber = transaction.Number, .RefDate = transaction.TransDate, .RefSourceType = transaction.SourceType};
    AddRow(*other, RowAs<const TransactionVc::Row>(back));
    StoreRecord(other);
  }
}

// A transaction that was corrected to another year has another number. This updates the references in all transactions
// that it refers to, or that refer to it.
void RenameInReferences(const TransactionVc &transaction, const TransactionVc &stored) {
  const std::pair before(stored.SourceType, stored.Number), now(transaction.SourceType, transaction.Number);
  if (before == now) return;
  const auto isReference = [](const TransactionVc::Row &row) {
    return row.RowKind == TransactionRow::referredBy || row.RowKind == TransactionRow::refersTo;
  };
  for (const TransactionVc::Row &row : RowsOf(transaction)) {
    if (!isReference(row)) continue;
    const auto &reference = RowAs<const TransactionVc::RefersToRow>(row);
    auto other = Find<TransactionVc>(reference.RefSourceType, reference.RefNumber);
    if (!other) continue;
    for (TransactionVc::Row &back : other.rows()) {
      if (!isReference(back)) continue;
      auto &named = RowAs<TransactionVc::RefersToRow>(back);
      const auto source = named.RefSourceType ? named.RefSourceType : other->SourceType;
      if (std::pair(source, named.RefNumber) == before) std::tie(named.RefSourceType, named.RefNumber) = now;
    }
    StoreRecord(other);
  }
}

void RememberDates(const TransactionVc &transaction) {
  lastTransactionDate = transaction.TransDate;
  RememberRegistration(transaction.RegDate);
}

void AfterInsert(TransactionVc &transaction, Recid) {
  RememberDates(transaction);
  AddBackReferences(transaction);
}

// ---- new transactions and copies ------------------------------------------------------------------------------------

// Copies the fields that say for which time and which assets a depreciation was calculated.
template <class T> void TakeDepreciation(const auto &from, T &record) {
  record.DeprStart = from.DeprStart;
  record.DeprEnd = from.DeprEnd;
  record.DeprAssets = from.DeprAssets;
  record.DeprClass = from.DeprClass;
  record.DeprPerson = from.DeprPerson;
  record.DeprLocation = from.DeprLocation;
}

void BeginTransaction(TransactionVc &transaction) {
  transaction.RegDate = Today();
  transaction.TransDate = NextTransactionDate();
  TakeNumberAway(transaction);
}

// Prepares the copy of a transaction. Rows that were struck out, notes about corrections and references to other
// transactions are removed, as they belong to the original.
void CopyTransaction(TransactionVc &transaction) {
  transaction.RegDate = Today();
  transaction.SourceType = transaction.IndexDone = transaction.PostDone = transaction.ExportDone = 0;
  TakeDepreciation(TransactionVc{}, transaction);
  TakeNumberAway(transaction);
  for (int row = static_cast<int>(RowsOf(transaction).size()); row-- > 0;)
    if (!Counts(RowsOf(transaction)[row])) RemoveRow(transaction, row);
}

template <class T> void KeepPosted(const T &stored, T &record) {
  Keep(stored, record, &T::IndexDone, &T::PostDone, &T::Sign);
  if constexpr (requires { record.Number; }) Keep(stored, record, &T::Number);
  if constexpr (requires { record.DeprEnd; }) TakeDepreciation(stored, record);
}
template <class T> void BeginLedgerRecord(T &record) {
  record.TransDate = NextTransactionDate();
  TakeNumberAway(record);
}
template <class T> void CopyLedgerRecord(T &record) {
  record.IndexDone = record.PostDone = 0;
  if constexpr (requires { record.DeprEnd; }) TakeDepreciation(T{}, record);
  TakeNumberAway(record);
}

// ---- simulations that become transactions ---------------------------------------------------------------------------

Record<TransactionVc> TransactionOf(const SimulationVc &simulation) {
  Record<TransactionVc> transaction;
  transaction->Number = -1;
  transaction->TransDate = simulation.TransDate;
  transaction->RegDate = Today();
  transaction->TransText = simulation.Comment;
  transaction->Reference = simulation.Reference;
  TakeDepreciation(simulation, *transaction);
  for (const SimulationVc::Row &from : RowsOf(simulation)) {
    TransactionVc::Row row;
    InitRegisterRow(row, TransactionRow::account);
    row.Account = from.Account;
    row.Objects = from.Objects;
    row.RowText = from.RowText;
    row.VATCode = from.VATCode;
    row.Debit = from.Debit;
    row.Credit = from.Credit;
    AddRow(*transaction, row);
  }
  return transaction;
}

// Makes a transaction from the simulation, and deletes the simulation, so that its simulated amounts leave the
// balances.
ActionResult MakeTransaction(SimulationVc &simulation, Recid id) {
  Record<TransactionVc> transaction = TransactionOf(simulation);
  const bool isLocked = IsDateLocked(simulation.TransDate, TransactionVc::number);
  if (const int refused = isLocked ? msg::DateLocked : StoreLedgerTransaction(transaction)) {
    ShowLangMessage(refused);
    return ActionResult::refused;
  }
  DeleteRecordById(SimulationVc::number, &simulation, id);
  return ActionResult::done;
}

// ---- from text files ------------------------------------------------------------------------------------------------

// Transactions outside all fiscal years are not imported. A backup is not checked: it has its own fiscal years.
bool HasFiscalYear(const TransactionVc &transaction) {
  if (restoringBackup || transaction.SourceType > LastFiscalYearHandle) return true;
  if (FiscalYearHandle(transaction.TransDate) != NoFiscalYear) return true;
  TellAtImportEnd(msg::OutsideFiscalYearsNotImported, DateToText(transaction.TransDate));
  return false;
}

// An object can have objects of its own (ObjectVc::Objects), such as a project that belongs to a department. Other
// programs only send the project, so the department is added here.
void BringObjects(TransactionVc &transaction) {
  for (TransactionVc::Row &row : RowsOf(transaction))
    if (row.RowKind == TransactionRow::account) row.Objects = ExpandObjectList(row.Objects);
}

void CompleteImported(TransactionVc &transaction) {
  importCounts.unbalanced += !restoringBackup && !LedgerDifference(transaction).isZero();
  Complete(transaction);
  if (restoringBackup) return;
  // Without RegDate, the transaction would be missing in the list of changes.
  if (transaction.RegDate.empty()) transaction.RegDate = Today();
  for (TransactionVc::Row &row : RowsOf(transaction)) {
    if (row.RowKind != TransactionRow::account) continue;
    MakeMissingAccount(row.Account, row.RowText);
    if (!VatCodeExists(row.VATCode)) row.VATCode.clear();
  }
}

// A restored backup already has all references between its transactions.
void AfterImport(TransactionVc &transaction, Recid) {
  RememberDates(transaction);
  if (!restoringBackup) AddBackReferences(transaction);
}

} // namespace

void RememberRegistration(const tLongDate &date) {
  tLongDate &last = RememberedSettings<LastNumbersBlock>().LastRegDate;
  if (last > Today()) last = {};
  if (date <= Today()) last = std::max(last, date);
}

void TakeFiscalYear(TransactionVc &transaction) {
  if (transaction.SourceType > LastFiscalYearHandle) return;
  const bool hasYear = transaction.SourceType > NoFiscalYear;
  if (hasYear && restoringBackup) return;
  if (hasYear && Find<TransactionVc>(transaction.SourceType, transaction.Number)->TransDate == transaction.TransDate)
    return;
  transaction.SourceType = FiscalYearHandle(transaction.TransDate);
}

// Sets the type of the account by the first digits of its number, as most charts of accounts use them.
Record<AccountVc> ImportedAccount(std::string_view number, std::string_view name) {
  Record<AccountVc> account;
  account->AccNumber = number;
  account->Comment = name;
  account->AccType = number.starts_with('1')    ? AccountKind::asset
                     : number.starts_with("29") ? AccountKind::equity
                     : number.starts_with('2')  ? AccountKind::liability
                     : number.starts_with('3')  ? AccountKind::income
                                                : AccountKind::cost;
  account->DebitFlag = account->CreditFlag = 1;
  return account;
}

void MakeMissingAccount(std::string_view number, std::string_view name) {
  if (number.empty() || Exists<AccountVc>(number)) return;
  auto account = ImportedAccount(number, name);
  StoreRecord(account);
  TellAtImportEnd(msg::AccountsCreated);
}

int StoreLedgerTransaction(Record<TransactionVc> &transaction) {
  Complete(*transaction);
  if (transaction->SourceType <= NoFiscalYear) {
    if (textImportRuns) TellAtImportEnd(msg::OutsideFiscalYearsNotImported, DateToText(transaction->TransDate));
    return msg::DateOutsideFiscalYears;
  }
  if (transaction->Number == -1) transaction->Number = NextSerialNumber(TransactionVc::number, transaction->TransDate);
  if (transaction->Number == -1) return msg::NumberSeriesFull;
  if (RecordExists(TransactionVc::number, transaction.buffer())) return msg::TransactionExists;
  return InsertRecordUnchecked(transaction) ? 0 : msg::PostingFailed;
}

std::span<const RegisterRules> TransactionRules() {
  static const RegisterRules rules[] = {
      Rules<TransactionVc>{
          .taken = IsTaken,
          .validate = ValidateTransaction,
          .afterInsert = AfterInsert,
          .keep = KeepPosted,
          .afterUpdate =
              [](TransactionVc &transaction, const TransactionVc &stored, Recid) {
                RenameInReferences(transaction, stored);
                AddBackReferences(transaction);
              },
          .mayDelete = MayDelete,
          .defaults = BeginTransaction,
          .resetDuplicate = CopyTransaction,
          .mayImport = HasFiscalYear,
          .completeImport = BringObjects,
          .prepareImport = CompleteImported,
          .afterImport = AfterImport,
      },
      TransactionTyping(),
      Rules<SimulationVc>{
          .validate = ValidateSimulation,
          .keep = KeepPosted,
          .defaults = BeginLedgerRecord,
          .resetDuplicate = CopyLedgerRecord,
      },
      SimulationTyping(),
      Rules<AccAmountVc>{
          .validate = ValidateAmounts,
          .keep = KeepPosted,
          .actionsAfterInsert = TellDifference,
          .actionsAfterUpdate = [](AccAmountVc &amounts, const AccAmountVc &,
                                   Recid id) { TellDifference(amounts, id); },
          .defaults = TakeNumberAway,
          .resetDuplicate = CopyLedgerRecord,
      },
      AccountAmountsTyping(),
  };
  return rules;
}

std::span<const RecordAction> TransactionActions() {
  static const RecordAction actions[] = {
      Action<SimulationVc>{
          .number = RecordActions::simulationToTransaction, .run = MakeTransaction, .makes = TransactionVc::number},
  };
  return actions;
}

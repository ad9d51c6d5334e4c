// Keeps the links between bank lines and ledger transactions up to date. When a transaction is stored, imported or
// deleted, the bank lines that its rows name are updated. When a bank line is restored from a backup or deleted, the
// transaction's row is updated.
#include "modules/bank/links.h"

#include "database/records/imports.h"
#include "ledger/books/references.h"
#include "ledger/money/amounts.h"
#include "ledger/money/homecurrency.h"
#include "ledger/money/terms.h"
#include "messages/BankFiles.h"
#include "modules/bank/door.h"

#include <algorithm>

namespace {

using Row = TransactionVc::Row;

// A line of a bank statement. It is stored twice, as a BankLineVc and as a row of the BankTransVc, and both are changed
// together.
class StatementLine {
public:
  StatementLine(std::int32_t statement, std::int16_t line)
      : line_(Find<BankLineVc>(statement, line)), statement_(Find<BankTransVc>(statement)) {}
  explicit StatementLine(const Row &row) : StatementLine(row.BankTransNr, row.BankLineNr) {}

  bool isLinkedTo(const TransactionVc &transaction) const { return line_ && IsLinkedTo(*line_, transaction); }
  bool isFree() const { return line_ && isInStatement() && !line_->Linked && !statement_->Posted; }

  void link(TransactionName to) {
    line_->RefSourceType = to.sourceType;
    line_->RefNumber = to.number;
    line_->Linked = to.sourceType != 0;
    StoreRecord(line_);
    showInStatement(to);
  }

  void showInStatement(TransactionName to) {
    if (!line_ || !isInStatement()) return;
    BankTransVc::Row &row = statement_.rows()[line_->BankLineNr - 1];
    row.RefSourceType = to.sourceType;
    row.RefNumber = to.number;
    StoreRecord(statement_);
  }

private:
  bool isInStatement() const { return line_->BankLineNr >= 1 && line_->BankLineNr <= std::ssize(statement_.rows()); }

  Record<BankLineVc> line_;
  Record<BankTransVc> statement_;
};

bool IsNamedIn(std::span<const Row> rows, const Row &row) {
  return std::ranges::any_of(rows, [&](const Row &other) { return NameSameBankLine(other, row); });
}

// Frees the bank lines that the transaction named until now, but does not name in its new `rows`.
void UndoLinks(const TransactionVc &stored, std::span<const Row> rows) {
  for (const Row &row : RowsOf(stored))
    if (NamesBankLine(row) && !IsNamedIn(rows, row))
      if (StatementLine line(row); line.isLinkedTo(stored)) line.link({});
}

// Links the transaction to the bank lines that its rows name. If a line is already linked or named by an earlier row,
// the user gets a message and the row's reference to the line is cleared.
void MakeLinks(TransactionVc &transaction, const TransactionVc *stored) {
  const auto rows = RowsOf(transaction);
  for (std::size_t i = 0; i < rows.size(); i++) {
    Row &row = rows[i];
    if (!NamesBankLine(row)) continue;
    StatementLine line(row);
    if (IsNamedIn(rows.first(i), row) || !(line.isFree() || (stored && line.isLinkedTo(*stored)))) {
      ShowErrorMessage(msg::BankLineNotLinked, FormatNumberAndLine(row.BankTransNr, row.BankLineNr));
      row.BankTransNr = row.BankLineNr = 0;
    } else if (!line.isLinkedTo(transaction)) {
      line.link({transaction.SourceType, transaction.Number});
    }
  }
}

// Links an imported ledger transaction to the bank lines that its rows name.
void LinkImported(TransactionVc &transaction) {
  // When a backup is restored, LinkRestored makes the links.
  if (restoringBackup) return;
  const auto replaced = Find<TransactionVc>(transaction.SourceType, transaction.Number);
  if (replaced) UndoLinks(*replaced, RowsOf(transaction));
  MakeLinks(transaction, replaced ? &*replaced : nullptr);
}

// ---- typing a bank line into a row of a transaction -----------------------------------------------------------------

void TakeMode(Row &row, const BankLineVc &line) {
  const PayModesBlock *mode = FindPaymentModeByBank(line.Name);
  if (!mode) return;
  if (row.Account.empty()) row.Account = mode->PMAccount;
  if (row.Objects.empty()) row.Objects = mode->PMObjects;
  if (row.RowText.empty()) row.RowText = mode->PMRowText;
}

void TakeAmount(Row &row, const m4val &debit) {
  if (debit.isBlank() || row.Debit - row.Credit == debit) return;
  row.Debit = row.Credit = row.CurDebit = row.CurCredit = m4val::blank();
  (debit.isNegative() ? row.Credit : row.Debit) = M4ValAbs(debit);
}

// For a bank account in a foreign currency. The row gets the amount in that currency, and its value in home currency.
void TakeForeignAmount(Row &row, const m4val &debit, std::string_view currency, const tLongDate &day) {
  if (debit.isBlank()) return;
  if (row.CurncyCode != currency || row.ExchRate.isZero()) {
    row.CurncyCode = currency;
    row.ExchRate = GetExchangeRate(currency, day);
  }
  TakeAmount(row, MultiplyByRate(debit, row.ExchRate));
  (debit.isNegative() ? row.CurCredit : row.CurDebit) = M4ValAbs(debit);
}

// Fills in a row when the user has typed the number of a bank line into it.
void LineTyped(TransactionVc &transaction, const TransactionVc &, FieldRef field) {
  if (!(field == &Row::BankTransNr || field == &Row::BankLineNr)) return;
  Row &row = RowsOf(transaction)[field.row];
  const auto line = NamesBankLine(row) ? LineFor(transaction, row) : Record<BankLineVc>();
  if (!line) return;
  TakeMode(row, *line);
  if (Exists<TransactionVc>(transaction.SourceType, transaction.Number)) return;
  const Str<5> currency = Find<BankTransVc>(line->BankTransNr)->CurncyCode;
  if (IsForeign(currency))
    TakeForeignAmount(row, DebitOf(*line), currency, transaction.TransDate);
  else
    TakeAmount(row, DebitOf(*line));
}

// ---- bank lines that are restored or deleted ------------------------------------------------------------------------

Record<TransactionVc> TransactionOf(const BankLineVc &line) {
  return line.Linked ? Find<TransactionVc>(line.RefSourceType, line.RefNumber) : Record<TransactionVc>();
}

Row *RowThatNames(Record<TransactionVc> &transaction, const BankLineVc &line) {
  for (Row &row : transaction.rows())
    if (NamesBankLine(row) && row.BankTransNr == line.BankTransNr && row.BankLineNr == line.BankLineNr) return &row;
  return nullptr;
}

// The row that most likely belongs to the bank line. Among the rows that name no line yet, those on the same side
// (debit or credit) come first, then the nearest amount.
Row *LikeliestRow(Record<TransactionVc> &transaction, const BankLineVc &line) {
  const m4val debit = DebitOf(line);
  const auto distance = [&](const Row &row) {
    const m4val net = row.Debit - row.Credit;
    return std::pair(net.isNegative() != debit.isNegative(), M4ValAbs(net - debit));
  };
  Row *likeliest = nullptr;
  for (Row &row : transaction.rows())
    if (Counts(row) && !NamesBankLine(row))
      if (!likeliest || distance(row) < distance(*likeliest)) likeliest = &row;
  return likeliest;
}

// After a backup was restored: stores the number of the bank line in the transaction row that belongs to it.
void NameInRow(const BankLineVc &line) {
  auto transaction = TransactionOf(line);
  if (RowThatNames(transaction, line)) return;
  Row *row = LikeliestRow(transaction, line);
  if (!row) return StatementLine(line.BankTransNr, line.BankLineNr).link({});
  row->BankTransNr = line.BankTransNr;
  row->BankLineNr = line.BankLineNr;
  StoreRecord(transaction);
}

void LinkRestored(BankLineVc &line, Recid) {
  if (restoringBackup && line.Linked) AtImportEnd([line] { NameInRow(line); });
}

void ForgetInRow(const BankLineVc &line) {
  auto transaction = TransactionOf(line);
  Row *row = RowThatNames(transaction, line);
  if (!row) return;
  row->BankTransNr = row->BankLineNr = 0;
  StoreRecord(transaction);
}

void ForgetLine(const BankLineVc &line) {
  ForgetInRow(line);
  if (line.Linked) StatementLine(line.BankTransNr, line.BankLineNr).showInStatement({});
}

// If the lines of a deleted statement stayed, they would belong to the next statement with the same number.
void DeleteLines(const BankTransVc &statement) {
  for (auto &line : Walk<BankLineVc>(statement.SerNr)) {
    ForgetInRow(*line);
    DeleteRecordByIdRaw(BankLineVc::number, line.id);
  }
}

} // namespace

Record<BankLineVc> LineFor(const TransactionVc &transaction, const TransactionVc::Row &row) {
  auto line = Find<BankLineVc>(row.BankTransNr, row.BankLineNr);
  const auto namesIt = [&](const Row &other) { return NameSameBankLine(other, row); };
  const bool isFree = line && (!line->Linked || IsLinkedTo(*line, transaction)) &&
                      std::ranges::count_if(RowsOf(transaction), namesIt) == 1;
  return isFree ? std::move(line) : Record<BankLineVc>();
}

m4val DebitOf(const BankLineVc &line) {
  enum { moneyIn = 1, moneyOut, correctionOfIn, correctionOfOut };
  switch (line.TypeCode) {
  case moneyIn:
  case correctionOfOut: return line.Sum;
  case moneyOut:
  case correctionOfIn: return -line.Sum;
  default: return m4val::blank();
  }
}

std::span<const RegisterRules> BankLinkRules() {
  static const RegisterRules rules[] = {
      Rules<TransactionVc>{
          .beforeInsert = [](TransactionVc &transaction) { MakeLinks(transaction, nullptr); },
          .beforeUpdate =
              [](TransactionVc &transaction, const TransactionVc &stored, Recid) {
                UndoLinks(stored, RowsOf(transaction));
                MakeLinks(transaction, &stored);
              },
          .onDelete = [](const TransactionVc &transaction) { UndoLinks(transaction, {}); },
          .resetDuplicate =
              [](TransactionVc &transaction) {
                for (Row &row : RowsOf(transaction))
                  if (row.RowKind == TransactionRow::account) row.BankTransNr = row.BankLineNr = 0;
              },
          .typed = LineTyped,
          .prepareImport = LinkImported,
      },
      Rules<BankLineVc>{.onDelete = ForgetLine, .afterImport = LinkRestored},
      Rules<BankTransVc>{.onDelete = DeleteLines},
  };
  return rules;
}

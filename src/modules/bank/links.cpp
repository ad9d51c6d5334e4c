// The lines of statements follow the ledger transactions that are stored, changed and deleted.
#include "modules/bank/links.h"

#include "ledger/books/references.h"
#include "messages.h"
#include "modules/bank/door.h"

#include <algorithm>

namespace {

using Row = TransactionVc::Row;

// Both records that tell of the line which a row names.
class StatementLine {
public:
  explicit StatementLine(const Row &row)
      : line_(Find<BankLineVc>(row.BankTransNr, row.BankLineNr)), statement_(Find<BankTransVc>(row.BankTransNr)) {}

  bool isLinkedTo(const TransactionVc &transaction) const { return line_ && IsLinkedTo(*line_, transaction); }
  bool isFree() const { return line_ && isInStatement() && !line_->Linked && !statement_->Posted; }

  void link(TransactionName to) {
    line_->RefSourceType = to.sourceType;
    line_->RefNumber = to.number;
    line_->Linked = to.sourceType != 0;
    StoreRecord(line_);
    if (!isInStatement()) return;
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

// The links of the stored transaction that none of the rows makes.
void UndoLinks(const TransactionVc &stored, std::span<const Row> rows) {
  for (const Row &row : RowsOf(stored))
    if (NamesBankLine(row) && !IsNamedIn(rows, row))
      if (StatementLine line(row); line.isLinkedTo(stored)) line.link({});
}

// A row does not go on naming a line that it cannot have.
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

} // namespace

std::span<const RegisterRules> BankLinkRules() {
  static const RegisterRules rules[] = {Rules<TransactionVc>{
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
              if (row.RowKind == 1) row.BankTransNr = row.BankLineNr = 0;
          },
  }};
  return rules;
}

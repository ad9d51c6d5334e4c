// Export 165: ledger transactions that have not been exported before. When the file is complete, they are marked as
// exported. The user can also choose to export bank transactions.
#include "core/userbreak.h"
#include "definitions/needs.h"
#include "exchange/backup/sections.h"
#include "exchange/ledger/door.h"
#include "exchange/text/fieldlines.h"
#include "exchange/text/form.h"
#include "messages/BankFiles.h"
#include "output/runs.h"
#include "registers/BankTransVc.h"
#include "reports/asked.h"
#include "reports/ledger/transactions.h"

namespace {

// Exports the bank transactions with the chosen numbers or, if there are none, those in the period.
void ExportBankTransactions(const RcVc &spec) {
  SectionFile().records(BankTransVc::number, [&](const void *record) {
    const auto &statement = *static_cast<const BankTransVc *>(record);
    return spec.SelText1.empty() ? IsInPeriod(statement.TransDate, spec) : IsInRange(statement.SerNr, spec.SelText1);
  });
}

// Exports the ledger transactions with the chosen numbers or, if there are none, those in the period. Returns the ids
// of those that have not been exported before.
std::vector<Recid> WriteTransactions(RcVc spec) {
  const bool markedToo = spec.Opt3, byNumber = !spec.SelText1.empty();
  if (byNumber) spec.sStartDate = spec.sEndDate = {};
  std::vector<Recid> unmarked;
  const SectionFile file;
  const TextForm form(TransactionVc::number);
  WriteSectionName(SectionName(TransactionVc::number));
  const auto write = [&](const TransactionVc &transaction, Recid id) {
    if (transaction.ExportDone && !markedToo) return;
    if (!transaction.ExportDone) unmarked.push_back(id);
    form.write(&transaction);
    RepLineFeedOne();
    ShowExported(transaction.Number);
  };
  ForAskedTransactions(spec, byNumber ? TransactionOrder::byNumber : TransactionOrder::byDate, write);
  RepLineFeedOne();
  return unmarked;
}

} // namespace

void ExportTransactions(const RcVc &spec) {
  if (spec.RepVariant == 1) return ExportBankTransactions(spec);
  const std::vector<Recid> written = WriteTransactions(spec);
  if (!FinishExportFile()) return;
  const OwnBreak own; // Esc must not stop this: transactions without the mark would be exported again
  BeginDbUpdate();
  for (Record<TransactionVc> transaction; const Recid id : written) {
    if (ReadRecordById(TransactionVc::number, transaction.id = id, transaction.buffer())) {
      transaction->ExportDone = 1;
      StoreRecord(transaction);
    }
    PollUserBreak(); // a server answers its other clients here
  }
  if (!EndDbUpdate()) FailRun(msg::TransactionsNotMarked);
}

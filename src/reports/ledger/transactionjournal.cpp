// Report 15: the transactions of the period with all their rows.
#include "definitions/needs.h"
#include "ledger/books/references.h"
#include "reports/ledger/accounts.h"
#include "reports/ledger/door.h"
#include "reports/ledger/sidesums.h"
#include "reports/ledger/transactions.h"
#include "texts/OrderStatus.h"
#include "texts/TransactionJournal.h"
#include "values/Country.h"

#include <algorithm>

void TransactionJournal(RcVc &spec) {
  using namespace texts::TransactionJournal;
  using journal::debit, journal::credit;
  const auto order = spec.Opt11 ? TransactionOrder::byDate : TransactionOrder::byNumber;
  const std::string_view vatCode = spec.SelText2, heading = spec.SelText3;
  const auto hasVATCode = [&](const TransactionVc::Row &row) { return row.RowKind == 1 && row.VATCode == vatCode; };
  const m4val &broughtForward = spec.RcAmount1;
  std::int32_t &runningNumber = spec.SeqStart;

  Report report(Title, heading);
  auto first = report.line();
  first.label(0, TransNo).label(80, RegDate).label(140, TransDate);
  first.label(200, Reference).label(280, Text).labelRight(1, Person);
  auto second = report.line(20);
  second.label(journal::account, Account)
      .label(journal::objects, texts::OrderStatus::Objects)
      .label(journal::name, Name);
  second.labelRight(debit, Debit).labelRight(credit, Credit);

  DebitAndCredit total;
  std::int32_t rows = 0;
  SideSums byVATCode, byAccount;
  ForAskedTransactions(spec, order, [&](const TransactionVc &transaction) {
    if (!vatCode.empty() && std::ranges::none_of(RowsOf(transaction), hasVATCode)) return;
    report.keepTogether(5);
    report.rule();
    if (runningNumber != -1 && runningNumber < INT32_MAX) report.line().at(0, runningNumber++);
    auto line = report.line();
    line.at(0, TransactionNumberText(transaction), {Link::transaction});
    line.at(80, transaction.RegDate).at(140, transaction.TransDate);
    line.at(200, transaction.Reference).at(280, transaction.TransText).right(1, transaction.Sign);
    for (const auto &row : RowsOf(transaction)) PrintJournalRow(report, transaction, row);

    DebitAndCredit sums;
    for (const AccountEntry &entry : EntriesOf(transaction)) {
      rows++;
      sums += {entry.debit, entry.credit};
      byAccount.add(entry.account, {entry.debit, entry.credit});
      byVATCode.add(entry.vatCode, OnItsSide(entry.net()));
    }
    report.rule(300, 1);
    report.line().right(debit, sums.debit).right(credit, sums.credit);
    total += sums;
  });

  report.rule();
  report.line().label(0, Total).right(debit, total.debit).right(credit, total.credit);
  if (!broughtForward.isBlank()) {
    report.line();
    report.line().label(0, BroughtForward).right(debit, broughtForward).right(credit, broughtForward);
    total += {broughtForward, broughtForward};
    report.line().label(0, Accumulated).right(debit, total.debit).right(credit, total.credit);
  }
  report.line();
  report.line().label(0, NumberOfRows).at(160, rows);
  if (!byVATCode.empty()) byVATCode.printByVATCode(report, {100, 150, debit, credit});
  if (!byAccount.empty() && GetCountryCode() == Country::poland)
    byAccount.printByAccount(report, {100, 150, debit, credit});
}

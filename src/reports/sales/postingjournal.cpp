// Report 65: the ledger rows that approved invoices give, and their sums by account. It serves also a company that does
// not have its invoices posted, and enters the sums by hand.
#include "definitions/needs.h"
#include "ledger/books/balances.h"
#include "ledger/money/amounts.h"
#include "reports/ledger/transactions.h"
#include "reports/sales/door.h"
#include "reports/sales/invoices.h"
#include "texts/GeneralLedger.h"
#include "texts/InvoiceJournal.h"
#include "texts/PostingJournal.h"
#include "texts/PostingJournalOfInvoices.h"
#include "values/Country.h"

#include <algorithm>

using namespace texts::PostingJournal;

namespace {

// Serves the head of the detailed list and the summary. The flag must be the one that
// PrintJournalRow() gets, or the rows show quantities without a heading or the reverse.
void PrintRowHeadings(Report &report, bool withQuantities) {
  using namespace journal;
  auto line = report.line();
  line.label(account, Account).label(objects, texts::GeneralLedger::Objects).label(name, Text);
  if (withQuantities) line.labelRight(quantity, texts::InvoiceJournal::Quantity);
  line.labelRight(debit, Debit).labelRight(credit, Credit);
}

// In Poland with the customer's VAT number, and in detail with the address.
void PrintInvoice(Report &report, const InvoiceVc &invoice, bool detailed, const m4val &total) {
  const bool inPoland = GetCountryCode() == Country::poland;
  // Four lines are the line of the invoice and at most three lines of address.
  if (detailed) report.keepTogether(4);
  auto line = report.line();
  line.at(0, invoice.SerNr).at(60, invoice.TransDate).at(140, invoice.CustCode).at(200, invoice.Addr0);
  // In detail no total is printed here, so the VAT number can take the place at the right edge. In
  // the short form it stands at 410 and leaves that place to the total.
  if (inPoland) line.right(detailed ? 1 : 410, invoice.VATNr);
  if (!detailed) line.right(1, total);
  if (!detailed || !inPoland) return;
  for (const auto *address : {&invoice.Addr1, &invoice.Addr2, &invoice.Addr3})
    if (!address->empty()) report.line().at(200, *address);
}

void PrintSummary(Report &report, TransactionVc &summary, bool withQuantities) {
  // Puts the accounts in order for printing, and changes the caller's transaction in doing so.
  // Rows of the same account, which can differ in objects or VAT code, keep the order in which
  // they were added.
  std::ranges::stable_sort(RowsOf(summary), {}, [](const TransactionVc::Row &row) { return row.Account.view(); });
  report.line(25);
  report.keepTogether(5);
  report.rule();
  PrintRowHeadings(report, withQuantities);
  report.rule();
  DebitAndCredit sums;
  for (const TransactionVc::Row &row : RowsOf(summary)) {
    PrintJournalRow(report, summary, row, withQuantities);
    sums += {row.Debit, row.Credit};
  }
  report.rule();
  report.line().label(journal::account, Total).right(journal::debit, sums.debit).right(journal::credit, sums.credit);
}

} // namespace

void InvoicePostingJournal(const RcVc &spec) {
  const bool detailed = spec.RepVariant == 0, withQuantities = spec.Opt1;
  const IntRange numbers = ParseIntRange(spec.SelText1);

  Report report(texts::PostingJournalOfInvoices::Title);
  report.line().label(0, No).label(60, Date).label(140, Customer).labelRight(1, detailed ? 0 : Total);
  if (detailed) PrintRowHeadings(report, withQuantities);
  report.rule();

  // Both collect over the whole walk: `total` the invoices in home currency, `summary` the rows of
  // their postings.
  m4val total;
  Record<TransactionVc> summary;
  for (auto &invoice : Walk(InvoiceVc::By::TransDate).within(spec.sStartDate, spec.sEndDate).breakable()) {
    // The walk selects by date only. Approval and number are tested for each invoice.
    if (!invoice->OKFlag || !NumberInRange(invoice->SerNr, numbers)) continue;
    const m4val amount = Signed(MultiplyByRate(invoice->Total, invoice->ExchRate), *invoice);
    total += amount;
    PrintInvoice(report, *invoice, detailed, amount);
    // An invoice whose posting is refused is still printed and counted in `total`, but adds
    // nothing to the summary. `posting` stays alive for the whole loop, which reads rows that
    // belong to it.
    if (const Posting posting = PostingOf(*invoice); !posting.isRefused())
      for (const TransactionVc::Row &row : RowsOf(posting.transaction())) {
        if (detailed) PrintJournalRow(report, posting.transaction(), row, withQuantities);
        // Done in both forms, so that the summary does not depend on the level of detail. Debit
        // and credit enter as one amount: a row with 80 in credit adds -80. The quantity gets its
        // sign from the invoice here.
        AddAmount(*summary, row.Account, row.Debit - row.Credit,
                  {.objects = row.Objects, .vatCode = row.VATCode, .quantity = Signed(row.Qty, *invoice)});
      }
    if (detailed) report.rule();
  }
  // In detail the lines of the invoices show no amounts, so a total below them would have nothing
  // to sum up.
  if (!detailed) {
    report.rule(400, 1);
    report.line().right(1, total);
  }
  PrintSummary(report, *summary, withQuantities);
}

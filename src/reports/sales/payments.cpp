// Report 125: how soon customers pay. Report 126: the receipts and credit notes that have settled one invoice.
#include "messages/Payments.h"
#include "definitions/language.h"
#include "modules/sales/openinvoices.h"
#include "modules/sales/receipts.h"
#include "modules/sales/receivables.h"
#include "modules/sales/statistics.h"
#include "registers/CustHistVc.h"
#include "registers/CustVc.h"
#include "reports/links.h"
#include "reports/sales/door.h"
#include "reports/sales/invoices.h"
#include "reports/table.h"
#include "reports/walks.h"
#include "texts/InvoicePayments.h"
#include "texts/PaymentBehaviour.h"
#include "texts/ReportWords.h"
#include "texts/Sources.h"

namespace {

// True if the receipt paid nothing on the invoice and only wrote off the rest of it.
bool IsWriteOff(const CustHistVc &entry) {
  // Looks only at rows that count, belong to this invoice and have an amount. The first such row
  // of another kind, a cash discount included, settles the answer as false. Rows of 95.00 paid and
  // 5.00 written off give false, 5.00 written off alone gives true, and no matching row at all
  // gives false.
  const auto receipt = Find<ReceiptVc>(entry.DocNr);
  bool writesOff = false;
  for (const ReceiptVc::Row &row : receipt.rows()) {
    if (!Counts(row) || row.InvNr != entry.IVNr || row.RecVal.isZero()) continue;
    if (row.RowKind != ReceiptRow::writeOff) return false;
    writesOff = true;
  }
  return writesOff;
}

// Gives the average as a whole number, for example 90 days in 3 payments as 30. Without payments
// it is blank, which also avoids a division by zero.
m4val WholeDays(const m4val &days, const m4val &payments) {
  return payments.isZero() ? m4val::blank() : m4val(M4ValToInt(days / payments));
}

} // namespace

// Days are counted from the invoice date and from the due date. The latter are negative if the customer paid early.
void PaymentBehaviour(const RcVc &spec) {
  using namespace texts::PaymentBehaviour;
  const bool eachPayment = spec.RepVariant == 1;
  // These are indexes into the column list below. Six visible columns, 0 to 5, come first, so a
  // column inserted before the hidden ones means that `payments` must be raised too.
  enum { payments = 6, fromInvoice, fromDue }; // hidden columns, from which the averages are worked out

  Report report(Title);
  Table table(report,
              {col::Text(Customer, 0), col::Name(Name, 60, 195),
               col::Worked(
                   FromInvDate, 260, [](col::Figures of) { return WholeDays(of[fromInvoice], of[payments]); }, ftDec0),
               col::Worked(
                   FromDueDate, 330, [](col::Figures of) { return WholeDays(of[fromDue], of[payments]); }, ftDec0),
               col::Sum(Balance, 405), col::Sum(Overdue, 480), col::Sum(0, 0).only(false), col::Sum(0, 0).only(false),
               col::Sum(0, 0).only(false)});
  table.headings();
  ForCustomers({.codes = spec.SelText1, .categories = spec.SelText3}, [&](Record<CustVc> &customer) {
    m4val count, sumFromInvoice, sumFromDue;
    bool isListed = false;
    for (auto &entry : Walk(CustHistVc::By::CustTransKey, customer->Code).within(spec.sStartDate, spec.sEndDate)) {
      // Entries that are not receipts get an empty record, so that the next test skips them
      // together with receipts whose invoice is not found.
      const auto invoice =
          entry->EntryKind == HistoryEntry::receipt ? Find<InvoiceVc>(entry->IVNr) : Record<InvoiceVc>();
      if (!invoice) continue;
      const bool isWriteOff = IsWriteOff(*entry);
      // In the short form a write-off is passed over before the customer is marked as listed. A
      // customer with nothing but write-offs in the period is thus left out there, but appears
      // when each payment is printed.
      if (isWriteOff && !eachPayment) continue;
      // For an invoice of 1 March that is due on 31 March and paid on 26 March, the two figures
      // are 25 and -5.
      const m4val sinceInvoice = DateDiffDays(entry->DocDate, invoice->InvDate);
      const m4val sinceDue = DateDiffDays(entry->DocDate, invoice->PayDate);
      // std::exchange() stands first in the condition because it must run in both forms: the flag
      // also decides below whether the customer gets a row of sums. The heading is printed before
      // the first entry only.
      if (!std::exchange(isListed, true) && eachPayment) {
        report.keepTogether(3);
        report.line().at(0, customer->Code, LinkOf(customer)).between(60, 480, customer->Name);
        report.goesOn(customer->Code.str() + "  " + customer->Name.str());
      }
      // A write-off is shown without days and leaves the loop here, so that it enters neither the
      // number of payments nor the sums of days.
      if (isWriteOff) {
        report.line().at(60, entry->DocNr).at(110, entry->DocDate).labelRight(330, texts::ReportWords::WriteOff);
        continue;
      }
      if (eachPayment)
        report.line()
            .at(60, entry->DocNr)
            .at(110, entry->DocDate)
            .right(260, {sinceInvoice, ftDec0})
            .right(330, {sinceDue, ftDec0});
      count += 1, sumFromInvoice += sinceInvoice, sumFromDue += sinceDue;
    }
    // Leaves only the lambda: a customer without entries prints nothing, and the walk goes on with
    // the next one.
    if (!isListed) return;
    // The balance is asked for without the dates of the report, so it is not limited to the period
    // as the payments are.
    const auto [open, overdue] = CustomerOpenBalance(customer->Code);
    if (eachPayment) report.rule(200, 480);
    // When each payment is printed, the code and the name already stand in the heading above the
    // payments.
    const std::string_view code = eachPayment ? "" : customer->Code.view(),
                           name = eachPayment ? "" : customer->Name.view();
    // The row gets sums and a number instead of averages, since averages cannot be added up: 1
    // payment after 10 days and 3 after 30 days make 100 / 4 = 25, not 20. The empty cells belong
    // to the two worked columns.
    table.line({{code, LinkOf(customer)}, name, {}, {}, open, overdue, count, sumFromInvoice, sumFromDue});
    if (!eachPayment) return;
    // Ends what goesOn() began at the first entry. Both are called only when each payment is
    // printed and the customer has entries.
    report.endsHere();
    report.line(10);
  });
  table.total();
}

void InvoicePayments(const RcVc &spec) {
  using namespace texts::InvoicePayments;
  const auto invoice = Find<InvoiceVc>(spec.SerFrom);
  // Tested before the report is created, so that a wrong number gives a message and no page.
  if (!invoice) return FailRun(msg::InvoiceMissing);

  Report report(Title);
  report.line().label(0, DocumentsOfTheInvoice);
  Table table(report,
              {col::Text(Document, 0), col::Text(Date, 150), col::Figure(Amount, 380), col::Figure(Balance, 480)});
  table.headings();
  m4val balance;
  // Each call prints a row and also moves the running balance, so the calls must come in the order
  // in which the rows are to be read. An invoice of 100, a receipt of 60 and a credit note of 40
  // show the balances 100, 40 and 0.
  const auto print = [&](int source, std::int32_t number, const tLongDate &date, const m4val &amount) {
    const std::string name = GetLangText(source).str() + ":" + std::to_string(number);
    table.line({{name, {Link::document}}, date, amount, balance += amount});
  };
  // A credit note for an invoice is not printed here: it is one of the documents that settle that invoice.
  if (invoice->OKFlag && !CreditedInvoice(*invoice))
    print(texts::Sources::Invoice, invoice->SerNr, invoice->InvDate, Signed(invoice->Total, *invoice));
  auto settlements = SettlementsOf(*invoice, {});
  // Receipts and credit notes are mixed by date for the sake of the running balance. The sort is
  // stable, so documents of one day keep the order in which they were returned.
  std::ranges::stable_sort(settlements, {}, &Settlement::date);
  // The amounts are negated because a settlement lowers what is owed. A credit note is named as an
  // invoice, since it is one by its number.
  for (const Settlement &one : settlements)
    print(one.isReceipt ? texts::Sources::Receipt : texts::Sources::Invoice, one.number, one.date, -one.amount);
  report.rule(320, 480);
  table.uncounted({{}, {}, {}, balance});

  report.line();
  PrintInvoiceHeadings(report);
  PrintInvoiceJournalEntry(report, *invoice);
}

// Reports 34 and 60: invoices and receipts with the balance that they lead to, for each customer and for each receivables
// account. Both are read from the history of customers.
#include "texts/CustomerLedger.h"
#include "ledger/books/objects.h"
#include "ledger/money/amounts.h"
#include "ledger/money/lookups.h"
#include "modules/sales/receipts.h"
#include "modules/sales/statistics.h"
#include "registers/CustHistVc.h"
#include "registers/CustVc.h"
#include "registers/OpenInvVc.h"
#include "reports/period.h"
#include "reports/sales/door.h"
#include "reports/sales/invoices.h"
#include "reports/subledgers/ledger.h"
#include "reports/walks.h"
#include "texts/ReceivablesByAccount.h"
#include "texts/ReportWords.h"

#include <map>
#include <set>

using namespace texts::CustomerLedger;

namespace {

// Turns the history into entries of a ledger. What is left of invoices that have been deleted counts no more.
class HistoryReader {
public:
  struct Asked {
    bool inCurrency = false, onAccount = true;
    std::string_view objects = {}; // from that day on only invoices count, and only those that have them
    tLongDate objectsFrom = {};
  };
  HistoryReader(SubLedger &ledger, const Asked &asked) : ledger_(ledger), asked_(asked) {}

  void read(const CustHistVc &entry) {
    const std::string_view objects = entry.TransDate < asked_.objectsFrom ? "" : asked_.objects;
    if (entry.EntryKind == HistoryEntry::invoice)
      readInvoice(entry, objects);
    else if (objects.empty() && (asked_.onAccount || entry.IVNr != NoInvoice))
      readReceipt(entry);
  }

private:
  m4val shown(const m4val &amount, const m4val &rate) const {
    return asked_.inCurrency ? amount : MultiplyByRate(amount, rate);
  }
  m4val change(const InvoiceVc &invoice, const m4val &amount) {
    return ChangeOpen(open_[invoice.SerNr], amount, asked_.inCurrency ? 0 : invoice.ExchRate);
  }

  static bool hasOutlivedItsInvoice(const InvoiceVc &note) {
    return CreditedNumber(note) != NoInvoice && !CreditedInvoice(note) && !Exists<OpenInvVc>(note.SerNr);
  }

  // What is paid at once stands on both sides.
  void readInvoice(const CustHistVc &entry, std::string_view objects) {
    const auto invoice = Find<InvoiceVc>(entry.DocNr);
    if (!invoice || !MatchObjectList(objects, invoice->Objects) || hasOutlivedItsInvoice(*invoice)) return;
    const bool isCredit = IsCreditNote(*invoice), atOnce = IsPaidAtOnce(*invoice);
    const auto credited = CreditedInvoice(*invoice);
    const m4val amount = atOnce      ? shown(invoice->Total, invoice->ExchRate)
                         : !isCredit ? change(*invoice, invoice->Total)
                                     : -change(credited ? *credited : *invoice, -invoice->Total);
    ledger_.add({.date = entry.TransDate,
                 .kind = isCredit ? CreditNote
                         : atOnce ? CashInvoice
                                  : Invoice,
                 .number = std::to_string(entry.DocNr),
                 .currency = asked_.inCurrency ? invoice->CurncyCode : "",
                 .debit = !isCredit || atOnce ? amount : m4val::blank(),
                 .credit = isCredit || atOnce ? amount : m4val::blank()});
  }

  // All that it has for the invoice at once, though the history has it for every day on which it has payments.
  void readReceipt(const CustHistVc &entry) {
    if (entry.TransDate != day_) seen_.clear();
    day_ = entry.TransDate;
    if (!seen_.emplace(entry.DocNr, entry.IVNr).second) return;
    const bool onAccount = entry.IVNr == NoInvoice;
    const auto invoice = onAccount ? Record<InvoiceVc>() : Find<InvoiceVc>(entry.IVNr);
    if (!onAccount && !invoice) return;
    const auto receipt = Find<ReceiptVc>(entry.DocNr);
    m4val paid = m4val::blank();
    for (const ReceiptVc::Row &row : receipt.rows())
      if (Counts(row) && row.InvNr == entry.IVNr && row.CustCode == entry.CustCode)
        paid += onAccount ? shown(row.RecVal, receipt->ExchRate) : -change(*invoice, -row.RecVal);
    if (paid.isBlank()) return;
    ledger_.add({.date = entry.TransDate,
                 .kind = onAccount ? texts::ReportWords::OnAccount : Receipt,
                 .number = std::to_string(entry.DocNr) + (onAccount ? "" : " (" + std::to_string(entry.IVNr) + ")"),
                 .currency = asked_.inCurrency ? receipt->CurncyCode : "",
                 .credit = paid});
  }

  SubLedger &ledger_;
  const Asked asked_;
  std::map<std::int32_t, m4val> open_; // by invoice
  tLongDate day_;
  std::set<std::pair<std::int32_t, std::int32_t>> seen_; // receipts and their invoices, of that day
};

} // namespace

void CustomerLedger(const RcVc &spec) {
  const bool balancesOnly = spec.RepVariant == 0, withoutEmpty = spec.Opt2, inCurrency = spec.Opt3;
  const HistoryReader::Asked asked = {.inCurrency = inCurrency,
                                      .onAccount = balancesOnly || spec.Opt4 == 0,
                                      .objects = balancesOnly ? "" : spec.SelText4.view(),
                                      .objectsFrom = spec.sStartDate};

  SubLedger ledger(spec,
                   {.title = Title, .partner = Customer, .balancesOnly = balancesOnly, .withoutEmpty = withoutEmpty});
  ForCustomers({.codes = spec.SelText1, .categories = spec.SelText3}, [&](Record<CustVc> &customer) {
    HistoryReader reader(ledger, asked);
    for (const auto &entry : Walk(CustHistVc::By::CustTransKey, customer->Code).to(LastDayOf(spec)).breakable())
      reader.read(*entry);
    ledger.print(customer->Code, customer->Name, inCurrency ? customer->CurncyCode.view() : "");
  });
  ledger.printTotals();
}

// Payments on account are posted elsewhere.
void ReceivablesByAccount(const RcVc &spec) {
  SubLedger ledger(spec, {.title = texts::ReceivablesByAccount::Title, .withoutEmpty = true, .rulesMonths = true});
  HistoryReader reader(ledger, {.onAccount = false});
  Str<10> account;
  const auto print = [&] { ledger.print(account, GetAccountName(account)); };
  for (const auto &entry : Walk(CustHistVc::By::AccNr).within(SplitRange(spec.SelText5)).breakable()) {
    if (entry->ARAcc != account) print();
    account = entry->ARAcc;
    if (entry->TransDate <= LastDayOf(spec)) reader.read(*entry);
  }
  print();
  ledger.printTotals();
}

// Reports 34 and 60: invoices and receipts with the balance after them, for each customer and for each receivables
// account. Both reports read the history of customers (CustHistVc).
#include "texts/CustomerLedger.h"
#include "ledger/books/objects.h"
#include "ledger/money/amounts.h"
#include "ledger/money/lookups.h"
#include "ledger/money/settlement.h"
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

// Turns the history of customers into the lines of the report. Deleted invoices and the payments for them are ignored.
class HistoryReader {
public:
  struct Asked {
    bool inCurrency = false, onAccount = true;
    // True in the report that has a balance for each receivables account. Its amounts must agree with the ledger, so
    // rounding differences are added to them.
    bool byAccount = false;
    std::string_view objects = {}; // only invoices with these objects (cost centres, projects), and their payments
  };
  HistoryReader(SubLedger &ledger, const Asked &asked) : ledger_(ledger), asked_(asked) {}

  void read(const CustHistVc &entry) {
    if (entry.EntryKind == HistoryEntry::invoice)
      readInvoice(entry);
    else if (entry.IVNr != NoInvoice || (asked_.onAccount && asked_.objects.empty()))
      readReceipt(entry);
  }

private:
  m4val shown(const m4val &amount, const m4val &rate) const {
    return asked_.inCurrency ? amount : MultiplyByRate(amount, rate);
  }
  m4val change(const InvoiceVc &invoice, const m4val &amount) {
    return ChangeOpen(open_[invoice.SerNr], amount, asked_.inCurrency ? 0 : invoice.ExchRate);
  }

  m4val paidOnAccount(const ReceiptVc &receipt, const ReceiptVc::Row &row) {
    const m4val atHome =
        onAccount_[receipt.CurncyCode.str()].add({receipt.TransDate, receipt.SerNr, row.RecVal, receipt.ExchRate});
    return asked_.inCurrency ? row.RecVal : atHome;
  }

  // Returns the cents that have to be added to `counted`, the amount of the entry, to make it agree with the ledger.
  m4val centsOfLedger(const CustHistVc &entry, std::int16_t source, const m4val &counted) const {
    if (!asked_.byAccount) return 0;
    const auto transaction = Find<TransactionVc>(source, entry.DocNr);
    if (!transaction) return 0;
    m4val missing = -counted;
    for (const TransactionVc::Row &row : transaction.rows())
      if (!row.Excluded && row.Account == entry.ARAcc) missing += row.Debit - row.Credit;
    // A difference below 1 comes from rounding, and is corrected by the caller. A larger one is a mistake: it is not
    // corrected, so that the user sees it in the report.
    return M4ValAbs(missing) < 1 ? missing : 0;
  }

  // Example: a receipt pays three invoices, and each payment is 3.33 in home currency. But the ledger has one amount
  // for all three: 10.00. Returns 0.01 for the last invoice, and 0 for the first two.
  m4val centsOfReceipt(const CustHistVc &entry, const ReceiptVc &receipt, const m4val &paid) {
    const auto [place, isNew] = ofReceipts_.try_emplace({entry.ARAcc.str(), receipt.SerNr});
    auto &[invoices, counted] = place->second;
    if (isNew)
      for (const ReceiptVc::Row &row : RowsOf(receipt))
        if (const auto invoice = Find<InvoiceVc>(row.InvNr);
            invoice && Counts(row) && AccountOfPayments(*invoice) == entry.ARAcc)
          invoices.insert(row.InvNr);
    invoices.erase(entry.IVNr);
    counted += paid;
    return invoices.empty() ? -centsOfLedger(entry, SourceType::receipt, -counted) : 0;
  }

  static bool hasOutlivedItsInvoice(const InvoiceVc &note) {
    return CreditedNumber(note) != NoInvoice && !CreditedInvoice(note) && !Exists<OpenInvVc>(note.SerNr);
  }

  // An invoice that is paid at once is added both as a debit and as a credit.
  void readInvoice(const CustHistVc &entry) {
    const auto invoice = Find<InvoiceVc>(entry.DocNr);
    if (!invoice || hasOutlivedItsInvoice(*invoice)) return;
    const bool isCredit = IsCreditNote(*invoice), atOnce = IsPaidAtOnce(*invoice);
    const auto credited = CreditedInvoice(*invoice);
    const InvoiceVc &changed = credited ? *credited : *invoice;
    if (!MatchObjectList(asked_.objects, changed.Objects)) return;
    m4val amount = shown(invoice->Total, invoice->ExchRate);
    if (!atOnce) {
      const m4val owed = change(changed, isCredit ? -invoice->Total : invoice->Total);
      amount = owed + centsOfLedger(entry, SourceType::invoice, owed);
      if (isCredit) amount = -amount;
    }
    ledger_.add({.date = entry.TransDate,
                 .kind = isCredit ? CreditNote
                         : atOnce ? CashInvoice
                                  : Invoice,
                 .number = std::to_string(entry.DocNr),
                 .currency = asked_.inCurrency ? invoice->CurncyCode : "",
                 .debit = !isCredit || atOnce ? amount : m4val::blank(),
                 .credit = isCredit || atOnce ? amount : m4val::blank()});
  }

  // Adds one line to the report for all that a receipt pays on an invoice.
  void readReceipt(const CustHistVc &entry) {
    if (entry.TransDate != day_) seen_.clear(), ofReceipts_.clear();
    day_ = entry.TransDate;
    // The history can have several entries for this receipt and invoice. Only the first one adds a line.
    if (!seen_.emplace(entry.DocNr, entry.IVNr).second) return;
    const bool onAccount = entry.IVNr == NoInvoice;
    const auto invoice = onAccount ? Record<InvoiceVc>() : Find<InvoiceVc>(entry.IVNr);
    if (!onAccount && (!invoice || !MatchObjectList(asked_.objects, invoice->Objects))) return;
    const auto receipt = Find<ReceiptVc>(entry.DocNr);
    m4val paid = m4val::blank();
    for (const ReceiptVc::Row &row : receipt.rows())
      if (Counts(row) && row.InvNr == entry.IVNr && row.CustCode == entry.CustCode)
        paid += onAccount ? paidOnAccount(*receipt, row) : -change(*invoice, -row.RecVal);
    if (paid.isBlank()) return;
    if (asked_.byAccount) paid += centsOfReceipt(entry, *receipt, paid);
    ledger_.add({.date = entry.TransDate,
                 .kind = onAccount ? texts::ReportWords::OnAccount : Receipt,
                 .number = std::to_string(entry.DocNr) + (onAccount ? "" : " (" + std::to_string(entry.IVNr) + ")"),
                 .currency = asked_.inCurrency ? receipt->CurncyCode : "",
                 .credit = paid});
  }

  SubLedger &ledger_;
  const Asked asked_;
  std::map<std::int32_t, m4val> open_;             // open amounts by invoice
  std::map<std::string, PaidInAdvance> onAccount_; // payments without an invoice, by currency
  tLongDate day_;
  std::set<std::pair<std::int32_t, std::int32_t>> seen_; // receipt and invoice: the pairs that are in the report
  // The report has a line for each invoice that a receipt pays. `invoices` are those that have no line yet, and
  // `counted` is the sum of the lines so far. The last line gets the rounding difference.
  struct TakenByReceipt {
    std::set<std::int32_t> invoices;
    m4val counted;
  };
  std::map<std::pair<std::string, std::int32_t>, TakenByReceipt> ofReceipts_; // by receivables account and receipt
};

} // namespace

void CustomerLedger(const RcVc &spec) {
  const bool balancesOnly = spec.RepVariant == 0, withoutEmpty = spec.Opt2, inCurrency = spec.Opt3;
  const HistoryReader::Asked asked = {
      .inCurrency = inCurrency, .onAccount = balancesOnly || spec.Opt4 == 0, .objects = spec.SelText4};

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

// Payments on account are left out: they are not posted to the receivables accounts.
void ReceivablesByAccount(const RcVc &spec) {
  SubLedger ledger(spec, {.title = texts::ReceivablesByAccount::Title, .withoutEmpty = true, .rulesMonths = true});
  HistoryReader reader(ledger, {.onAccount = false, .byAccount = true});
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

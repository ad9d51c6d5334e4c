// Reports 35 and 93: the company's debts to each supplier and each person, and its payments, with the balance after
// them. Report 30: the purchases from each supplier.
#include "ledger/books/balances.h"
#include "ledger/money/amounts.h"
#include "modules/purchase/expenses.h"
#include "modules/purchase/payables.h"
#include "modules/purchase/supplierpayments.h"
#include "modules/purchase/supplierstatistics.h"
#include "registers/PersHistVc.h"
#include "registers/SuppHistVc.h"
#include "registers/UserVc.h"
#include "reports/links.h"
#include "reports/period.h"
#include "reports/purchase/door.h"
#include "reports/subledgers/ledger.h"
#include "reports/walks.h"
#include "texts/PersonalLedger.h"
#include "texts/SupplierLedger.h"
#include "texts/SupplierPurchases.h"

namespace {

// ---- suppliers ------------------------------------------------------------------------------------------------------

// Turns the history of one supplier into the lines of the report. It has to read the whole history, from the beginning.
// Payments are included once they are approved. Deleted invoices and the payments for them are ignored.
class HistoryReader {
public:
  // Keeps a reference to the ledger, so the ledger must outlive the reader. Open amounts carry
  // over from one entry to the next, so the entries of a supplier have to go through the same
  // reader in order.
  HistoryReader(SubLedger &ledger, bool inCurrency) : ledger_(ledger), inCurrency_(inCurrency) {}

  void read(const SuppHistVc &entry) {
    entry.HistKind == PurchaseHistory::payment ? readPayment(entry) : readInvoice(entry);
  }

private:
  // Without inCurrency the code stays empty, because the amounts are then converted to home
  // currency.
  Str<5> currencyOf(const auto &document) const { return inCurrency_ ? document.CurncyCode : ""; }
  m4val shown(const m4val &amount, const m4val &rate) const {
    return inCurrency_ ? amount : MultiplyByRate(amount, rate);
  }

  // Books the amount on the running balance of the invoice and returns what the report shows for
  // it. The rate is the invoice's even when a payment calls this, so a payment is valued like the
  // debt it settles. Rate 0 goes with amounts that stay in the invoice's currency.
  m4val change(const PurchInvVc &invoice, const m4val &amount) {
    return ChangeOpen(open_[invoice.SerNr], amount, inCurrency_ ? 0 : invoice.ExchRate);
  }

  // Money paid on account keeps the exchange rate of its payment, even if it is used for an invoice later.
  m4val onAccount(const SuppPayVc::Row &row, const SuppPayVc &payment) {
    // An excluded row is converted for display only. It stays out of onAccount_, which collects
    // the money that counts.
    if (inCurrency_ || row.Excluded) return shown(row.Sum, payment.ExchRate);
    return onAccount_[payment.CurncyCode.str()].add(row.Sum, payment.ExchRate);
  }

  void readInvoice(const SuppHistVc &history) {
    using namespace texts::SupplierLedger;
    const auto invoice = Find<PurchInvVc>(history.SerNr), credited = CreditedInvoice(*invoice);
    // A credit note whose credited invoice is gone is dropped only if it counts as set off. With
    // RestVal at 0 it disappears together with that invoice; with 20.00 still open it stands for
    // itself and gets a line.
    if (!invoice || (IsSetOff(*invoice) && !credited)) return;
    const std::string reference = invoice->InvoiceNr.empty() ? "" : " (" + invoice->InvoiceNr.str() + ")";
    LedgerEntry entry = {history.TransDate,
                         Invoice,
                         std::to_string(history.SerNr) + reference,
                         {Link::purchaseInvoice, invoice.id},
                         currencyOf(*invoice)};
    // Debit and credit are equal, so the balance does not move, and open_ is left alone: a cash
    // invoice of 120.00 shows 120.00 on both sides.
    if (invoice->InvType == PurchaseInvoiceKind::cash) {
      entry.kind = CashInvoice;
      entry.debit = entry.credit = shown(invoice->InvTotal, invoice->ExchRate);
    } else if (IsCreditNote(*invoice)) {
      entry.kind = CreditNote;
      // Lowers the open amount of the credited invoice, or books on the note itself if there is no
      // such invoice. The two minus signs cancel out: for a note of 50.00 shown in its own
      // currency, change() gets -50.00 and the debit becomes 50.00.
      entry.debit = -change(credited ? *credited : *invoice, -invoice->InvTotal);
    } else {
      entry.credit = change(*invoice, invoice->InvTotal);
    }
    ledger_.add(entry);
  }

  void readPayment(const SuppHistVc &history) {
    using namespace texts::SupplierLedger;
    const auto payment = Find<SuppPayVc>(history.SerNr);
    const auto invoice = Find<PurchInvVc>(history.InvSerNr);
    // The number -1 marks money paid on account. Any other number without an invoice belongs to a
    // deleted one, and the entry is skipped.
    if (!payment->ApprovedFlag || (!invoice && history.InvSerNr != -1)) return;
    const std::string number =
        std::to_string(history.SerNr) + (invoice ? " (" + std::to_string(invoice->SerNr) + ")" : "");
    for (const SuppPayVc::Row &row : payment.rows()) {
      // A payment can hold rows for several invoices and suppliers, while the history entry stands
      // for one pair, so rows of other pairs are passed over. Excluded rows get through and are
      // printed struck out.
      if (row.InvSerNr != history.InvSerNr || row.VECode != history.VECode || (!Counts(row) && !row.Excluded)) continue;
      // An excluded row for an invoice is converted at the invoice's rate without change(), so the
      // open amount stays as it was. A row that counts reduces it: a payment of 40.00 passes
      // -40.00, and the sign is turned back for the debit.
      const m4val amount = !invoice       ? onAccount(row, *payment)
                           : row.Excluded ? shown(row.Sum, invoice->ExchRate)
                                          : -change(*invoice, -row.Sum);
      const int kind = !invoice ? OnAccount : row.RowKind == PaymentRow::discount ? Discount : Payment;
      ledger_.add(
          {history.TransDate, kind, number, {}, currencyOf(*payment), amount, m4val::blank(), row.Excluded != 0});
    }
  }

  SubLedger &ledger_;
  const bool inCurrency_;
  std::map<std::int32_t, m4val> open_;             // open amounts by invoice
  std::map<std::string, PaidOnAccount> onAccount_; // payments on account by currency
};

// ---- persons --------------------------------------------------------------------------------------------------------

// The number of a document. With `withCurrency` also its amount and currency, such as `120.00 EUR`.
template <class T> std::string NumberOf(const T &document, const m4val &amount, bool withCurrency) {
  const std::string number = std::to_string(document.SerNr);
  if (!withCurrency || document.CurncyCode.empty()) return number;
  return number + "  " + FieldValue(amount).shown().str() + " " + document.CurncyCode.str();
}

// Adds the exchange gain or loss that a document has posted when it settled a balance in another currency (expenses.h).
void AddExchangeGain(SubLedger &ledger, const PersHistVc &history, const m4val &gain) {
  if (gain.isZero()) return;
  // The amount is shown without its sign, on the side that the sign decides: a gain of 2.50
  // becomes a debit of 2.50, and -2.50 becomes a credit of 2.50.
  LedgerEntry entry = {history.TransDate, texts::PersonalLedger::ExchangeDifference, std::to_string(history.SerNr)};
  (gain.isNegative() ? entry.credit : entry.debit) = M4ValAbs(gain);
  ledger.add(entry);
}

void AddExpense(SubLedger &ledger, const PersHistVc &history, bool withCurrency) {
  const auto expense = Find<ExpenseVc>(history.SerNr);
  // Without OKFlag the expense adds nothing, not even its exchange gain.
  if (!expense->OKFlag) return;
  // An expense raises what the company owes the person, so it goes to the credit side.
  ledger.add({.date = history.TransDate,
              .kind = texts::PersonalLedger::Expense,
              .number = NumberOf(*expense, expense->TotalVal, withCurrency),
              .link = {Link::expense, expense.id},
              .credit = MultiplyByRate(expense->TotalVal, expense->ExchRate)});
  AddExchangeGain(ledger, history, expense->ExchGain);
}

void AddPayment(SubLedger &ledger, const PersHistVc &history, bool withCurrency) {
  const auto payment = Find<PersPayVc>(history.SerNr);
  if (!payment->OKFlag) return;
  for (const PersPayVc::Row &row : payment.rows()) {
    // A payment can cover several persons. Rows of anyone but the person in the history entry must
    // stay out of this balance.
    if (row.RowKind != 1 || row.PersonCode != history.PersonCode) continue;
    // The text beside the number shows the sum of this row, not of the whole payment. The exchange
    // gain is also taken from the row.
    ledger.add({.date = history.TransDate,
                .kind = texts::PersonalLedger::Payment,
                .number = NumberOf(*payment, row.Sum, withCurrency),
                .debit = MultiplyByRate(row.Sum, payment->ExchRate),
                .isStruck = row.Excluded != 0});
    AddExchangeGain(ledger, history, row.ExchGain);
  }
}

} // namespace

void SupplierLedger(const RcVc &spec) {
  const bool withoutEmpty = spec.Opt2, inCurrency = spec.Opt3;

  SubLedger ledger(spec,
                   {.title = texts::SupplierLedger::Title, .isOwedByCompany = true, .withoutEmpty = withoutEmpty});
  ForSuppliers({.codes = spec.SelText1, .categories = spec.SelText2}, [&](Record<SupplierVc> &supplier) {
    HistoryReader reader(ledger, inCurrency);
    // The walk has an end but no start, even if the period begins later: change() needs the
    // earlier entries to know what is still open on each invoice.
    for (const auto &entry : Walk(SuppHistVc::By::VETransKey, supplier->Code).to(LastDayOf(spec)).breakable())
      reader.read(*entry);
    // This is the supplier's own currency. His documents may use others, so each entry carries its
    // own code as well.
    ledger.print(supplier->Code, supplier->Name, inCurrency ? supplier->CurncyCode.view() : "");
  });
  ledger.printTotals();
}

void PersonalLedger(const RcVc &spec) {
  // withCurrency only extends the text beside the document number. Debit and credit stay in home
  // currency either way.
  const bool withoutEmpty = spec.Opt2, withCurrency = spec.Opt3;

  SubLedger ledger(spec,
                   {.title = texts::PersonalLedger::Title, .isOwedByCompany = true, .withoutEmpty = withoutEmpty});
  for (const auto &person : Walk<UserVc>().within(SplitRange(spec.SelText1)).breakable()) {
    // The opening balance is that of the person's account in the general ledger.
    if (!person->AccNumber.empty() && !spec.sStartDate.empty())
      ledger.addOpeningBalance(0 - AccountSums({person->AccNumber, person->Objects}).before(spec.sStartDate).net());
    // The opening balance already covers what came before the start date, so only entries of the
    // period are read; earlier ones would count twice. A person without an account starts with no
    // opening balance.
    for (const auto &entry :
         Walk(PersHistVc::By::PersTransKey, person->UserCode).within(spec.sStartDate, spec.sEndDate))
      (entry->HistKind == PurchaseHistory::payment ? AddPayment : AddExpense)(ledger, *entry, withCurrency);
    ledger.print(person->UserCode, person->UserName);
  }
  ledger.printTotals();
}

void SupplierPurchases(const RcVc &spec) {
  using namespace texts::SupplierPurchases;

  Report report(Title);
  Table table(report, {col::Text(Supplier, 0), col::Name(Name, 60, 380), col::Sum(Amount, 480)});
  table.headings();
  ForSuppliers({.codes = spec.SelText1, .categories = spec.SelText2}, [&](Record<SupplierVc> &supplier) {
    // Nothing filters zero amounts here, so a selected supplier without purchases in the period
    // gets a line too.
    table.line({{supplier->Code, LinkOf(supplier)},
                supplier->Name,
                StatisticsOfSupplier(supplier->Code, spec.sStartDate, LastDayOf(spec)).purchases});
  });
  table.total();
}

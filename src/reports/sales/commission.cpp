// Report 72: the commission of salespersons on the items of their invoices, in home currency and without VAT.
//
// The user can choose that an invoice earns its commission in parts, as the customer pays.
#include "texts/Commission.h"
#include "definitions/language.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/receivables.h"
#include "modules/sales/statistics.h"
#include "registers/CustHistVc.h"
#include "registers/UserVc.h"
#include "reports/links.h"
#include "reports/sales/door.h"
#include "reports/sales/invoices.h"
#include "reports/table.h"
#include "texts/InvoiceJournal.h"
#include "texts/Selections.h"

#include <map>
#include <set>

using namespace texts::Commission;

namespace {

using InvoicesByPerson = std::map<std::string, std::set<std::pair<tLongDate, std::int32_t>>>;

// The part of an invoice that one payment settles. `before` and `after` are the amounts settled before and after this
// payment.
struct Share {
  m4val before = 0, after = 1, whole = 1;

  // Returns the part of `amount` that belongs to this payment. No cent is lost: the parts of all payments add up to
  // `amount`.
  m4val of(const m4val &amount) const { return upTo(after, amount) - upTo(before, amount); }
  m4val upTo(const m4val &settled, const m4val &amount) const {
    const m4val part = settled / whole;
    return part >= 1 ? M4ValRound(amount, 2) : part <= 0 ? 0 : M4ValRound(amount * settled / whole, 2);
  }
};

m4val PercentFor(std::string_view code, const Record<UserVc> &person) {
  const auto item = Find<ItemVc>(code);
  if (!item || !person) return 0;
  return item->CommPct.isBlank() ? person->CommPct + 0 : item->CommPct;
}

// Whether an invoice earns its commission at once, even if commission is otherwise paid when the customer pays.
bool IsSettledAtOnce(const InvoiceVc &invoice) {
  return invoice.InvType == InvoiceKind::cash || IsCreditNote(invoice) || invoice.Total.isZero();
}

class CommissionReport {
public:
  explicit CommissionReport(const RcVc &spec)
      : spec_(spec), onPayments_(spec.RepVariant == 1), onMargin_(spec.Opt2), oneLineEach_(spec.Opt1), report_(Title),
        table_(report_, columns()) {}

  void print() {
    table_.headings();
    printSection(CashInvoicesCreditNotes, invoicesOfPeriod(),
                 [&](const InvoiceVc &invoice) { count(invoice, invoice.PayDate, {}); });
    if (onPayments_)
      printSection(texts::Selections::Invoices, settledInPeriod(),
                   [&](const InvoiceVc &invoice) { countPayments(invoice); });
    if (!oneLineEach_) return table_.total(GrandTotal);
    table_.total();
    table_.uncounted({GetLangText(GrandTotal), {}, {}, table_.sum(3) - table_.sum(2), table_.sum(4)});
  }

private:
  std::vector<col::Column> columns() const {
    namespace words = texts::InvoiceJournal;
    if (oneLineEach_)
      return {col::Text(Salesperson, 0), col::Name(0, 70, 220), col::Sum(Credits, 290),
              col::Sum(onMargin_ ? Margin : Sales, 385), col::Sum(Commission, 480)};
    return {col::Text(No, 0),
            col::Text(Date, 40),
            col::Text(onPayments_ ? Paid : words::DueDate, 92),
            col::Name(Text, 145, 245),
            col::Name(words::Customer, 250, 340),
            col::Sum(Amount, 395),
            col::Figure(Percent, 428),
            col::Sum(Commission, 480)};
  }

  // ---- which invoices ----

  void add(InvoicesByPerson &invoices, const InvoiceVc &invoice) const {
    if (invoice.OKFlag && IsAsked(invoice.SalesMan, spec_.SelText1))
      invoices[invoice.SalesMan.str()].insert({invoice.InvDate, invoice.SerNr});
  }

  InvoicesByPerson invoicesOfPeriod() const {
    InvoicesByPerson invoices;
    for (auto &invoice : Walk(InvoiceVc::By::InvDate).within(spec_.SelDate1, spec_.SelDate2).breakable())
      if (!onPayments_ || IsSettledAtOnce(*invoice)) add(invoices, *invoice);
    return invoices;
  }

  InvoicesByPerson settledInPeriod() const {
    InvoicesByPerson invoices;
    for (auto &entry : Walk(CustHistVc::By::TransDate).within(spec_.SelDate1, spec_.SelDate2).breakable()) {
      if (entry->EntryKind == HistoryEntry::invoice && entry->DocNr == entry->IVNr) continue;
      if (const auto invoice = Find<InvoiceVc>(entry->IVNr); !IsSettledAtOnce(*invoice)) add(invoices, *invoice);
    }
    return invoices;
  }

  // ---- the commission on them ----

  void printSection(int heading, const InvoicesByPerson &invoices, const std::function<void(const InvoiceVc &)> &take) {
    for (const auto &[code, numbers] : invoices) {
      person_ = Find<UserVc>(code);
      const str255 name = code.empty() ? GetLangText(NoSalesperson) : str255(person_->UserName);
      if (onPayments_) table_.group({.key = GetLangText(heading), .summed = false});
      if (!oneLineEach_) table_.group({.key = code, .name = name, .level = onPayments_});
      credits_ = sales_ = earned_ = m4val::blank();
      for (const auto &[date, number] : numbers)
        if (!PollUserBreak()) take(*Find<InvoiceVc>(number));
      if (oneLineEach_ && !earned_.isBlank()) table_.line({code, name, credits_, sales_, earned_});
    }
  }

  void countPayments(const InvoiceVc &invoice) {
    auto settlements = SettlementsOf(invoice, spec_.SelDate2);
    for (Settlement &one : settlements)
      if (!one.isReceipt) one.date = Find<InvoiceVc>(one.number)->TransDate;
    std::ranges::stable_sort(settlements, {}, &Settlement::date);
    Share share = {0, 0, invoice.Total};
    // A credit note settles a part of the invoice, as a payment does, so it earns commission here. The report has a
    // section for credit notes, which deducts this commission again.
    for (const Settlement &one : settlements) {
      const m4val paid = one.amount - one.writtenOff;
      share.before = std::exchange(share.after, share.after + paid);
      if (one.date >= spec_.SelDate1 && !paid.isZero()) count(invoice, one.date, share);
    }
  }

  void count(const InvoiceVc &invoice, const tLongDate &secondDate, const Share &share) {
    const bool withoutEmptyLines = spec_.Opt31;
    for (const auto &[item, text, figures] : SoldOn(invoice)) {
      if (item.empty()) continue;
      const m4val basis = Signed(onMargin_ ? figures.margin : figures.sales, invoice),
                  percent = PercentFor(item, person_);
      const m4val amount = share.of(basis),
                  earned = M4ValAbs(percent) > 100 ? 0 : share.of(M4ValDiv100(basis * percent));
      IsCreditNote(invoice) ? credits_ -= amount : sales_ += amount;
      earned_ += earned;
      if (oneLineEach_) continue;
      if (withoutEmptyLines && figures.sales.isZero() && earned.isZero())
        table_.count({{}, {}, {}, {}, {}, amount});
      else
        table_.line({{invoice.SerNr, LinkOf(invoice)},
                     invoice.InvDate,
                     secondDate,
                     text,
                     invoice.Addr0,
                     amount,
                     percent,
                     earned});
    }
  }

  const RcVc &spec_;
  const bool onPayments_, onMargin_, oneLineEach_;
  Report report_;
  Table table_;
  Record<UserVc> person_; // the current salesperson, and his sums
  m4val credits_, sales_, earned_;
};

} // namespace

void CommissionOfSalespersons(const RcVc &spec) { CommissionReport(spec).print(); }

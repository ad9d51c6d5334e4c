// Reports 4, 59 and 75: the orders, quotations or purchase orders of the period, one line for each, or each in full.
#include "modules/sales/orders.h"
#include "reports/orders/door.h"
#include "reports/table.h"
#include "reports/walks.h"
#include "reports/wholedocument.h"
#include "texts/InvoiceJournal.h"
#include "texts/OrderJournal.h"
#include "texts/PurchaseOrderJournal.h"
#include "texts/QuotationJournal.h"
#include "windows/jobs/specifications.h"

namespace words = texts::InvoiceJournal;

namespace {

// The values of RepVariant, 0, 1 and 2, in the order in which the page heads of reports 4 and 75
// name them.
enum Variant { overview, detailed, withoutVAT };

// Prints one journal in the layout that RepVariant asks for. Making it prints the headings, so it
// has to exist before the documents are walked; add() is then called for each document, and either
// total() or endWithoutTotal() once at the end.
class Journal {
public:
  // The column for a second date exists only if `headings` names one; the partner's name then
  // begins at 190 instead of 140 to make room for it.
  Journal(const RcVc &spec, int title, int partner, const HeadHeadings &headings)
      : variant_(spec.RepVariant), report_(title),
        table_(report_, {col::Text(words::No, 0), col::Text(words::Date, 60),
                         col::Text(headings.secondDate, 120).only(headings.secondDate),
                         col::Name(partner, headings.secondDate ? 190 : 140, 380),
                         col::Sum(words::Total, documentSumColumn), col::Currency(0, 480)}) {
    variant_ == detailed ? PrintHeadings(report_, headings) : table_.headings();
  }

  template <class T> void add(const Record<T> &document) {
    const DocumentHead head = HeadOf(document);
    const m4val amount = variant_ == withoutVAT ? ValueWithoutVat(*document) : document->Total;
    if (variant_ != detailed)
      return table_.line(
          {{head.number, head.link}, head.date, head.secondDate, head.name, amount, document->CurncyCode});
    PrintWhole(report_, document);
    // PrintWhole() has already printed the document, so the table only takes in its amount, which
    // total() needs for the sum.
    table_.count({{}, {}, {}, {}, amount, document->CurncyCode});
  }

  // In the detailed layout the last document has already ended with a rule, so the total is printed without another
  // one.
  void total() { variant_ == detailed ? table_.subtotal(words::Total) : table_.total(); }
  void endWithoutTotal() {
    if (variant_ != detailed) report_.rule();
  }

private:
  const int variant_;
  // Must stay declared before `table_`, which is constructed with it: members are initialised in
  // the order of their declaration.
  Report report_;
  Table table_;
};

// An order is listed if one of the chosen states fits. One with nothing delivered fits only Opt2;
// one that is begun, not all invoiced and without ShipFlag fits both Opt2 and Opt3. One that is
// all invoiced but lacks ShipFlag fits only Opt3, since finished asks for both.
bool HasAskedState(const OrderVc &order, const RcVc &spec) {
  const bool notAllInvoiced = spec.Opt2, partlyDelivered = spec.Opt3, finished = spec.Opt4;
  const bool isInvoiced = order.DelivState == DelivState::allInvoiced;
  const bool isBegun = order.DelivState != DelivState::nothingDelivered;
  return (notAllInvoiced && !isInvoiced) || (partlyDelivered && isBegun && !order.ShipFlag) ||
         (finished && isInvoiced && order.ShipFlag);
}

} // namespace

void OrderJournal(const RcVc &spec) {
  const bool printed = spec.Opt7, notPrinted = spec.Opt8;
  Journal journal(spec, texts::OrderJournal::Title, words::Customer, {.reference = words::Reference});
  // Opt7 and Opt8 each admit one half of the orders by PrintFlag, so both must be set to see all
  // of them.
  ForDocuments(spec, OrderVc::By::OrdDate, [&](Record<OrderVc> &order) {
    if (IsAsked(order->CustCode, spec.SelText2) && IsAsked(order->SalesMan, spec.SelText5) &&
        HasAskedState(*order, spec) && (order->PrintFlag ? printed : notPrinted))
      journal.add(order);
  });
  journal.total();
}

// This journal has no total at its end, because several quotations may be for the same sale.
void QuotationJournal(const RcVc &spec) {
  using namespace texts::QuotationJournal;
  tLongDate validFrom, validTo;
  // The two dates are filled only if a validity period was asked for; otherwise DateInRange() gets
  // them as they were constructed.
  if (!spec.SelText7.empty()) GetPeriodDates(spec.SelText7, validFrom, validTo);
  Journal journal(spec, Title, Customer, {.secondDate = ValidUntil, .reference = words::Reference});
  ForDocuments(spec, QTVc::By::QTDate, [&](Record<QTVc> &quotation) {
    if (IsAsked(quotation->CustCode, spec.SelText2) && IsAsked(quotation->SalesMan, spec.SelText5) &&
        IsAsked(quotation->SelCode, spec.SelCode1) && DateInRange(quotation->ValidDate, validFrom, validTo))
      journal.add(quotation);
  });
  journal.endWithoutTotal();
}

void PurchaseOrderJournal(const RcVc &spec) {
  using namespace texts::PurchaseOrderJournal;
  // The empty headings leave out the second date, so the supplier's name begins at 140.
  Journal journal(spec, Title, Supplier, {});
  ForDocuments(spec, POVc::By::TransDate, [&](Record<POVc> &order) {
    if (IsAsked(order->VECode, spec.SelText2)) journal.add(order);
  });
  journal.total();
}

// Report 16: the payments that can be expected, in the order of their days, in home currency.
#include "ledger/money/amounts.h"
#include "ledger/records/newrecords.h"
#include "registers/OpenInvVc.h"
#include "reports/sales/door.h"
#include "reports/sales/invoices.h"
#include "texts/OpenInvoiceTotals.h"
#include "texts/OpenInvoicesByDueDate.h"

// Walks the open invoices along the key for the due date or, if RepVariant is 1, for the discount
// date, so that the accumulated column grows day by day. Each amount is converted to home currency
// and added both to that sum and to one of four ranges of days. The report then shows either the
// lines or, if Opt1 is 1, only the four ranges.
void OpenInvoicesByDueDate(const RcVc &spec) {
  using namespace texts::OpenInvoicesByDueDate;
  using namespace texts::OpenInvoiceTotals;
  const bool withDiscount = spec.RepVariant == 1, totalsOnly = spec.Opt1 == 1;
  const auto &key = withDiscount ? OpenInvVc::By::RebDate : OpenInvVc::By::DueDate;
  const std::string_view customer = spec.SelText2;
  const tLongDate &until = spec.SelDate1, today = Today();

  Report report(Title);
  if (!totalsOnly) {
    report.line()
        .label(0, Date)
        .label(60, Invoice)
        .label(120, Customer)
        .labelRight(380, Amount)
        .labelRight(1, Accumulated);
    report.rule();
  }

  m4val accumulated, overdue, within15, within30, later;
  for (auto &open : Walk(key).within(tLongDate(), until).breakable()) {
    if (!IsAsked(open->CustCode, customer)) continue;
    const auto invoice = Find<InvoiceVc>(open->InvNr);
    // Must be the same date as the one in the key, or the lines would not come in order.
    const tLongDate &day = withDiscount ? open->RebDate : open->DueDate;
    // With 500 open and 2 percent the discount is 500 * 2 / 100 = 10, so 490 is expected.
    const m4val discount = withDiscount ? M4ValRound(M4ValDiv100(open->OpenVal * invoice->CashDiscPrc), 0) : 0;
    // Uses the rate for the day of the expected payment, not the invoice's own.
    const m4val amount = MultiplyByRate(open->OpenVal - discount, GetExchangeRate(open->CurncyCode, day));
    accumulated += amount;
    // Days from today until payment: -1 is overdue, 0 to 15 falls in the first range, 16 to 30 in
    // the second, 31 and more in the last.
    const std::int32_t days = DateDiffDays(day, today);
    (days < 0 ? overdue : days <= 15 ? within15 : days <= 30 ? within30 : later) += amount;
    if (totalsOnly) continue;
    auto line = report.line();
    line.at(0, day).at(60, open->InvNr).at(120, open->CustCode).between(170, 320, open->Addr0);
    line.right(380, amount).right(1, accumulated);
  }

  if (!totalsOnly) return report.rule();
  report.line().label(140, Overdue).right(380, overdue);
  report.line().label(140, DueIn).label(200, Days0To15).label(240, Days).right(380, within15);
  report.line().label(200, Days16To30).label(240, Days).right(380, within30);
  report.line().label(200, DaysOver30).label(240, Days).right(380, later);
}

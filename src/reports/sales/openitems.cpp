#include "reports/sales/openitems.h"

#include "ledger/money/amounts.h"
#include "modules/sales/receivables.h"
#include "registers/OpenInvVc.h"

namespace {

// What was open of the invoice at the end of `day`. Below 0 if the customer had paid by that day, but the invoice was
// posted later.
m4val OpenAmountOn(const tLongDate &day, const InvoiceVc &invoice) {
  const m4val opened = invoice.OKFlag && IsPostedBy(day, invoice.TransDate) ? OpenedBy(invoice) : 0;
  return opened - SettledBy(SettlementsOf(invoice, day), invoice);
}

} // namespace

std::vector<OpenItem> OpenItemsOf(std::string_view customer, const tLongDate &day) {
  std::vector<OpenItem> items;
  const auto add = [&](const Record<InvoiceVc> &invoice, const tLongDate &due, const m4val &amount) {
    if (invoice && !amount.isZero())
      items.push_back({invoice, due, invoice->CurncyCode, amount, MultiplyByRate(amount, invoice->ExchRate)});
  };
  if (day.empty())
    for (auto &open : Walk(OpenInvVc::By::CustCode, customer).breakable())
      add(Find<InvoiceVc>(open->InvNr), open->DueDate, open->OpenVal);
  else
    for (auto &invoice : Walk(InvoiceVc::By::CustCode, customer).breakable())
      add(invoice, invoice->PayDate, OpenAmountOn(day, *invoice));

  for (const MoneyOnAccount &money : MoneyOnAccountOf(customer, day))
    items.push_back({.currency = money.currency, .amount = -money.amount, .home = -money.home});
  return items;
}

// Report 5: what each customer owes.
#include "texts/CustomerOpenInvoices.h"
#include "core/needs.h"
#include "modules/sales/receivables.h"
#include "registers/CustVc.h"
#include "reports/links.h"
#include "reports/sales/door.h"
#include "reports/sales/invoices.h"
#include "reports/sales/openitems.h"
#include "reports/subledgers/openinvoices.h"
#include "reports/walks.h"

namespace {

// Turns the open items of each customer into lines for an OpenInvoiceList, which prints them
// customer by customer and the totals at the end. LineOf copies what an item has by itself and
// adds the rest only if an invoice is behind it, so money on account keeps the defaults of
// OpenLine.
OpenLine LineOf(const OpenItem &item, const CustVc &customer) {
  OpenLine line = {.due = item.due, .currency = item.currency, .amount = item.amount, .home = item.home};
  if (!item.invoice) return line;
  const InvoiceVc &invoice = *item.invoice;
  line.number = invoice.SerNr;
  line.link = LinkOf(invoice);
  line.isCreditNote = IsCreditNote(invoice);
  if (invoice.Addr0 != customer.Name) line.otherName = invoice.Addr0;
  line.reminders = invoice.ReminderNr;
  line.total = invoice.Total;
  line.rate = invoice.ExchRate;
  return line;
}

} // namespace

void CustomerOpenInvoices(const RcVc &spec) {
  using namespace texts::CustomerOpenInvoices;
  const std::string_view salesperson = spec.SelText2;

  OpenInvoiceList list(spec, {Title, Customer, Receipt, IsSmallEdition() ? 0 : Reminders});
  ForCustomers(PartnersOfOpenInvoices(spec), [&](Record<CustVc> &customer) {
    std::vector<OpenLine> lines;
    for (const OpenItem &item : OpenItemsOf(customer->Code, spec.SelDate1)) {
      // Money on account has no salesperson, so it is listed only if none is asked for.
      if (item.invoice ? !IsAsked(item.invoice->SalesMan, salesperson) : !salesperson.empty()) continue;
      lines.push_back(LineOf(item, *customer));
      // The settlements are cut off at the same day as the open items, so that they explain the
      // amount on the line.
      if (item.invoice && list.showsSettlements())
        lines.back().settlements = SettlementsOf(*item.invoice, spec.SelDate1);
    }
    list.print({customer->Code, customer->Name, customer->Contact, customer->CurncyCode, LinkOf(customer)},
               std::move(lines));
  });
  list.printTotals();
}

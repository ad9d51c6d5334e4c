// Report 31: the open invoices of each supplier, now or on an earlier day. Payments are subtracted as soon as they are
// stored, before they are approved.
#include "texts/SupplierOpenInvoices.h"
#include "ledger/money/amounts.h"
#include "modules/purchase/payables.h"
#include "modules/purchase/purchaseinvoices.h"
#include "reports/links.h"
#include "reports/purchase/door.h"
#include "reports/subledgers/openinvoices.h"

namespace {

m4val OpenAmountOn(const tLongDate &day, const PurchInvVc &invoice) {
  // Starts from 0 if the invoice was not posted by that day, is a cash invoice or is set off.
  // Settlements are subtracted in any case: 100.00 with 30.00 paid gives 70.00, and 30.00 paid
  // before the invoice was posted gives -30.00.
  m4val amount = invoice.OKFlag && IsPostedBy(day, invoice.TransDate) ? OpenedBy(invoice) : 0;
  for (const Settlement &settlement : SettlementsOf(invoice, day)) amount -= settlement.amount;
  return amount;
}

OpenLine LineOf(const Record<PurchInvVc> &invoice, const m4val &open) {
  return {.number = invoice->SerNr,
          .link = {Link::purchaseInvoice, invoice.id},
          .isCreditNote = IsCreditNote(*invoice),
          .isStopped = invoice->PayStop != 0,
          .reference = invoice->InvoiceNr,
          .due = invoice->DueDate,
          .currency = invoice->CurncyCode,
          .total = invoice->InvTotal,
          .rate = invoice->ExchRate,
          .amount = open,
          .home = MultiplyByRate(open, invoice->ExchRate)};
}

void AddPaidOnAccount(std::vector<OpenLine> &lines, const Str<20> &supplier, const tLongDate &day) {
  // The amounts are negative because they lower the debt. The home amount comes from PaidAhead()
  // and is not converted here, since these lines have no invoice whose rate could be used.
  for (const auto &[currency, paid] : PaidAhead(supplier, day))
    if (!paid.amount.isZero()) lines.push_back({.currency = currency, .amount = -paid.amount, .home = -paid.home});
}

} // namespace

void SupplierOpenInvoices(const RcVc &spec) {
  using namespace texts::SupplierOpenInvoices;
  const tLongDate &day = spec.SelDate1;

  OpenInvoiceList list(spec, {Title, Supplier, Payment});
  ForSuppliers(PartnersOfOpenInvoices(spec), [&](Record<SupplierVc> &supplier) {
    std::vector<OpenLine> lines;
    const auto add = [&](const Record<PurchInvVc> &invoice, const m4val &open) {
      if (open.isZero()) return;
      lines.push_back(LineOf(invoice, open));
      if (list.showsSettlements()) lines.back().settlements = SettlementsOf(*invoice, day);
    };
    // For the present state the stored RestVal is enough. An invoice paid since may have been open
    // on an earlier day, so that case walks by VECode and works out each amount anew.
    if (day.empty())
      for (const auto &invoice : Walk(PurchInvVc::By::APVECode, supplier->Code).breakable())
        add(invoice, invoice->RestVal);
    else
      for (const auto &invoice : Walk(PurchInvVc::By::VECode, supplier->Code).breakable())
        add(invoice, OpenAmountOn(day, *invoice));
    // Runs even if no invoice is open, so a supplier who has only been paid ahead still gets his
    // lines.
    AddPaidOnAccount(lines, supplier->Code, day);
    list.print({supplier->Code, supplier->Name, supplier->Contact, supplier->CurncyCode, LinkOf(supplier)},
               std::move(lines));
  });
  list.printTotals();
}

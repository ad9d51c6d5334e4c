// Work has its prices in home currency. Where a price list is in the currency of the customer, he has agreed to what stands
// there: his invoice has that price, whatever it was worth on the day when the work was entered.
#include "ledger/money/amounts.h"
#include "ledger/money/lookups.h"
#include "ledger/money/prices.h"
#include "modules/projects/due.h"
#include "modules/projects/prices.h"
#include "modules/projects/projectinvoice.h"
#include "registers/ExchRateVc.h"
#include "registers/PriceListVc.h"
#include "registers/PriceVc.h"

namespace {

// Blank where the list has none.
m4val ListedPrice(const InvoiceVc &terms, std::string_view item) {
  if (!Exists<PriceVc>(terms.PriceList, item)) return m4val::blank();
  const ItemPrice listed = LookupItemPrice(item, 1, TermsOf(terms));
  return listed.item->PriceQty.isZero() ? listed.price : listed.price / listed.item->PriceQty;
}

constexpr int decimals = 3; // as many as work has, so that the invoice has the same price again

// Another price was typed, or agreed in home currency.
bool IsFromList(const ProjTransVc &work, const m4val &listed, std::string_view currency) {
  const auto isAt = [&](const m4val &rate) {
    return work.Price == MultiplyByRate(listed, rate) || work.Price == MultiplyByRate(listed, rate, decimals);
  };
  if (isAt(GetExchangeRate(currency, work.TransDate))) return true;
  for (auto &later : Walk(ExchRateVc::By::CurncyCode, currency).within(work.TransDate, Today()))
    if (isAt(later->ExchRate)) return true;
  return false;
}

} // namespace

void TakeRateOfInvoice(const ProjectVc &project, const tLongDate &cutOff, const tLongDate &day) {
  InvoiceVc terms;
  TakeCustomerOfWork(*Find<CustVc>(project.CustCode), terms);
  if (terms.CurncyCode.empty() || Find<PriceListVc>(terms.PriceList)->CurncyCode != terms.CurncyCode) return;
  terms.ExchRate = GetExchangeRate(terms.CurncyCode, day);
  const auto budget = Find<ProjBudgetVc>(project.Code);
  for (auto &work : Walk(ProjTransVc::By::InvKey, NotInvoiced, project.Code)) {
    if (IsBought(*work) || !IsDue(*work, *budget, cutOff) || IsRecordLocked(ProjTransVc::number, work.id)) continue;
    const m4val listed = ListedPrice(terms, work->ArtCode), price = MultiplyByRate(listed, terms.ExchRate, decimals);
    if (listed.isBlank() || price == work->Price || !IsFromList(*work, listed, terms.CurncyCode)) continue;
    Record<ProjTransVc> changed = work;
    changed->Price = price;
    WorkTyped(*changed, *work, {.offset = OffsetOf(&ProjTransVc::Price)});
    StoreRecord(changed);
  }
}

#include "modules/projects/listedprices.h"

#include "database/records/locks.h"
#include "ledger/money/amounts.h"
#include "ledger/money/lookups.h"
#include "ledger/money/prices.h"
#include "modules/projects/due.h"
#include "modules/projects/projectinvoice.h"
#include "registers/ExchRateVc.h"
#include "registers/PriceListVc.h"
#include "registers/PriceVc.h"

namespace {

// The price of one unit in the price list. Blank if the list does not have the item.
m4val ListedPrice(const InvoiceVc &terms, std::string_view item) {
  if (!Exists<PriceVc>(terms.PriceList, item)) return m4val::blank();
  const ItemPrice listed = LookupItemPrice(item, 1, TermsOf(terms));
  return listed.item->PriceQty.isZero() ? listed.price : listed.price / listed.item->PriceQty;
}

constexpr int decimals = 3; // ProjTransVc::Price has as many

// Whether the price of the work comes from the price list. It may have been converted to home currency on any day since
// the date of the work, so the exchange rates of all these days are tried.
bool IsFromList(const ProjTransVc &work, const m4val &listed, std::string_view currency) {
  if (HasTypedSum(work) || WasTyped(work, &ProjTransVc::Price).value_or(false)) return false;
  const auto isAt = [&](const m4val &rate) {
    return work.Price == MultiplyByRate(listed, rate) || work.Price == MultiplyByRate(listed, rate, decimals);
  };
  if (isAt(GetExchangeRate(currency, work.TransDate))) return true;
  for (auto &later : Walk(ExchRateVc::By::CurncyCode, currency).within(work.TransDate, Today()))
    if (isAt(later->ExchRate)) return true;
  return false;
}

} // namespace

bool HasTypedSum(const ProjTransVc &work) { return !work.MarkupText.empty() && !work.MarkupText.view().ends_with('%'); }

bool HasListedPrice(const InvoiceVc &termsOfCustomer, const ProjTransVc &work) {
  InvoiceVc terms = termsOfCustomer;
  terms.CurncyCode = Find<PriceListVc>(terms.PriceList)->CurncyCode;
  if (terms.CurncyCode.empty()) return false;
  const m4val listed = ListedPrice(terms, work.ArtCode);
  return !listed.isBlank() && IsFromList(work, listed, terms.CurncyCode);
}

ListedPrices::ListedPrices(const ProjectVc &project, const tLongDate &day) {
  TakeProjectCustomer(project, terms_);
  const Str<5> currency = terms_.CurncyCode;
  isOfCustomer_ = !currency.empty() && Find<PriceListVc>(terms_.PriceList)->CurncyCode == currency;
  if (isOfCustomer_) terms_.ExchRate = GetExchangeRate(currency, day);
}

ProjTransVc ListedPrices::of(const ProjTransVc &work) {
  if (!isOfCustomer_ || IsBought(work)) return work;
  const auto [found, isFirst] = listed_.try_emplace(work.ArtCode.str());
  m4val &listed = found->second;
  if (isFirst) listed = ListedPrice(terms_, work.ArtCode);
  const m4val price = MultiplyByRate(listed, terms_.ExchRate, decimals);
  if (listed.isBlank() || price == work.Price || !IsFromList(work, listed, terms_.CurncyCode)) return work;
  ProjTransVc changed = work;
  changed.Price = price;
  WorkTyped(changed, work, {.offset = OffsetOf(&ProjTransVc::Price)});
  return changed;
}

void TakeListedPrices(const ProjectVc &project, const tLongDate &cutOff, const tLongDate &day) {
  ListedPrices prices(project, day);
  const auto budget = Find<ProjBudgetVc>(project.Code);
  for (auto &work : Walk(ProjTransVc::By::InvKey, NotInvoiced, project.Code)) {
    if (!IsDue(*work, *budget, cutOff) || IsBeingEdited(ProjTransVc::number, work.id)) continue;
    const ProjTransVc changed = prices.of(*work);
    if (changed.Price == work->Price) continue;
    Record<ProjTransVc> stored = work;
    *stored = changed;
    StoreRecord(stored);
  }
}

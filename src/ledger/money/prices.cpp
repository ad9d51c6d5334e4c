#include "ledger/money/prices.h"

#include "blocks/SalesAccBlock.h"
#include "core/needs.h"
#include "ledger/door.h"
#include "ledger/money/amounts.h"
#include "ledger/money/lookups.h"
#include "ledger/money/salekinds.h"
#include "ledger/money/vat.h"
#include "ledger/stock/recipes.h"
#include "registers/CustCatVc.h"
#include "registers/DiscMatrixVc.h"
#include "registers/ItemGroupVc.h"
#include "registers/PriceListVc.h"
#include "registers/PriceVc.h"
#include "registers/QtyLevelVc.h"
#include "values/ItemKind.h"
#include "values/QuantityBasis.h"

#include <algorithm>

namespace {

// ---- discounts by quantity ------------------------------------------------------------------------------------------

// Returns how many limits are reached: with the limits 10 and 100, a quantity of 50 has level 1. The first blank limit
// ends the list.
int LevelOf(const QtyLevelVc &levels, const m4val &base) {
  const m4val QtyLevelVc::*limits[] = {&QtyLevelVc::Limit1, &QtyLevelVc::Limit2, &QtyLevelVc::Limit3,
                                       &QtyLevelVc::Limit4, &QtyLevelVc::Limit5, &QtyLevelVc::Limit6,
                                       &QtyLevelVc::Limit7, &QtyLevelVc::Limit8, &QtyLevelVc::Limit9};
  if (base.isBlank()) return 0;
  const auto end =
      std::ranges::find_if(limits, [&](auto limit) { return (levels.*limit).isBlank() || levels.*limit > base; });
  return static_cast<int>(end - limits);
}

m4val LevelBase(const QtyLevelVc &levels, const ItemVc &item, const m4val &price, const m4val &quantity) {
  switch (levels.BaseKind) {
  case QuantityBasis::rowValue: return M4ValMulDivDisc(quantity, price, item.PriceQty, {});
  case QuantityBasis::weight: return quantity * item.Weight;
  case QuantityBasis::volume: return quantity * item.Volume;
  default: return quantity;
  }
}

// `discounts` is a discount matrix or one of its rows. Both have the fields Disc0 to Disc9, one for each quantity
// level.
template <class T> m4val DiscountOfLevel(const T &discounts, int level) {
  const m4val T::*percents[] = {&T::Disc0, &T::Disc1, &T::Disc2, &T::Disc3, &T::Disc4,
                                &T::Disc5, &T::Disc6, &T::Disc7, &T::Disc8, &T::Disc9};
  return discounts.*percents[level];
}

// ---- the price ------------------------------------------------------------------------------------------------------

// Sales abroad have no VAT. They get the VAT code that the settings have for their kind of sale, not the VAT code of
// the item.
void SetAccountAndVat(ItemPrice &found, int salesKind) {
  const ItemVc &item = *found.item;
  found.salesAccount = item.SalesAcc;
  if (salesKind == SalesKind::domestic) found.vatCode = item.VATCode;
  if (const auto group = item.Group.empty() ? Record<ItemGroupVc>() : Find<ItemGroupVc>(item.Group)) {
    if (found.vatCode.empty()) found.vatCode = VatCodeOf(*group, salesKind);
    if (found.salesAccount.empty()) found.salesAccount = group->SalesAcc;
  }
  const SalesDefaults defaults = GetSalesDefaults(salesKind);
  if (found.vatCode.empty() || salesKind != SalesKind::domestic) found.vatCode = defaults.vatCode;
  if (found.salesAccount.empty()) found.salesAccount = defaults.salesAccount;
  if (found.salesAccount.empty()) found.salesAccount = Settings<SalesAccBlock>().SalesAcc0;
}

// If the price list does not exist, its prices are taken to be without VAT.
bool IncludesVat(Str<5> priceList) { return GetPriceListMode({}, priceList) != 0; }

// For prices that the company sets itself, such as the price of the item: the settings say whether they include VAT.
PriceVat OwnVat(std::string_view item) {
  return {Settings<SalesAccBlock>().InclVAT != 0, GetItemVatCode(item, SalesKind::domestic), SalesKind::domestic};
}

// The price from the price list, or from the item if the list does not have it, in the document's currency. The price
// list may also set the sales account.
m4val ListPrice(ItemPrice &found, const PriceTerms &terms) {
  const ItemVc &item = *found.item;
  const PriceVat wanted = {IncludesVat(terms.priceList), found.vatCode, terms.salesKind};
  const auto listed = terms.priceList.empty() ? Record<PriceVc>() : Find<PriceVc>(terms.priceList, item.Code);
  // The item's own price is in home currency.
  if (!listed) return DivideByRate(OwnPriceFor(item.Code, item.Price, wanted), terms.rate);
  if (!listed->SalesAcc.empty()) found.salesAccount = listed->SalesAcc;
  PriceVat atHome = OwnVat(item.Code);
  atHome.isIncluded = wanted.isIncluded;
  m4val price = ConvertPrice(listed->Price, atHome, wanted);
  const auto list = Find<PriceListVc>(terms.priceList);
  if (!list) return DivideByRate(price, terms.rate);
  if (list->CurncyCode == terms.currency) return price;
  if (!list->CurncyCode.empty()) price = MultiplyByRate(price, GetExchangeRate(list->CurncyCode, Today()));
  return terms.currency.empty() ? price : DivideByRate(price, terms.rate);
}

} // namespace

m4val FullCostOf(const ItemVc &item) {
  if (item.ItemType == ItemKind::madeOfComponents && !item.Recipe.empty() && item.CostPrice.isBlank())
    return RecipeCost(item.Recipe);
  return item.CostPrice.isBlank() && item.ExtraCost.isBlank() ? m4val::blank() : item.CostPrice + item.ExtraCost;
}

m4val ForUnitsPriced(const m4val &forOne, const ItemVc &item) {
  return forOne.isBlank() || item.PriceQty.isZero() ? forOne : forOne * item.PriceQty;
}

m4val ConvertPrice(const m4val &price, const PriceVat &madeFor, const PriceVat &wanted) {
  if (price.isBlank() || (!madeFor.isIncluded && !wanted.isIncluded)) return price;
  const auto codeOf = [](const PriceVat &vat) { return vat.code.empty() ? DefaultVatCode(vat.salesKind) : vat.code; };
  const auto isPaid = [&](const PriceVat &vat) {
    return vat.isIncluded && HasVat(vat.salesKind) && !GetVatRate(codeOf(vat), true).isZero();
  };
  // A price that includes VAT stays the same, whether the VAT is 25% or 12%.
  if (isPaid(madeFor) && isPaid(wanted)) return price;
  const m4val net = AmountLessVat(codeOf(madeFor), price, madeFor.isIncluded);
  const m4val converted = wanted.isIncluded ? net + CalcVatAmount(codeOf(wanted), net, false) : net;
  return converted == price ? price : M4ValRound(converted, 2);
}

m4val OwnPriceFor(std::string_view item, const m4val &price, const PriceVat &wanted) {
  return ConvertPrice(price, OwnVat(item), wanted);
}

static ItemPrice PriceOf(std::string_view code, const m4val &quantity, const PriceTerms &terms, const m4val &typedPrice,
                         const m4val &typedDiscount) {
  ItemPrice found;
  found.item = Find<ItemVc>(code);
  if (!found.item) return found;
  const ItemVc &item = *found.item;
  SetAccountAndVat(found, terms.salesKind);
  const m4val price = ListPrice(found, terms);
  found.price = typedPrice.isZero() ? price : typedPrice;
  found.text = *GetTranslatedText(found.item.rows(), terms.language, item.Name);
  found.cost = FullCostOf(item);
  found.byRule = !item.PriceRule.empty();

  // The small edition has no discount matrices: terms.discountMatrix is the discount itself, as a text.
  found.discount = typedDiscount;
  if (IsSmallEdition() && !terms.discountMatrix.empty() && found.discount.isBlank())
    found.discount = TextToM4Val(terms.discountMatrix);
  const PriceVat priced = {IncludesVat(terms.priceList), found.vatCode, terms.salesKind};
  const m4val own = ConvertPrice(MultiplyByRate(price, terms.rate), priced, OwnVat(code));
  const auto [percent, byLevel] =
      GetQuantityDiscount(item, own, quantity, terms.customerCategory, terms.discountMatrix);
  if (byLevel || found.discount.isBlank()) found.discount = percent;
  return found;
}

namespace {

struct PriceRequest {
  static constexpr auto code = RequestCode::businessCall;
  static constexpr auto subCommand = BusinessCall::itemPrice;
  str255 item;
  m4val quantity;
  str255 currency;
  m4val rate;
  str255 language, category, priceList, matrix;
  std::int16_t salesKind = 0;
  m4val price, discount;
  ItemPrice found;

  void body(auto &wire) {
    wire(item, quantity, currency, rate, language, category, priceList, matrix, salesKind, price, discount);
  }
  // The client gets the item without its id. But a record without an id (-1) counts as not found. So if the item
  // exists, its id is set to 0.
  void reply(auto &wire) {
    bool exists = bool(found.item);
    wire(exists, found.item, found.price, found.text, found.discount, found.vatCode, found.salesAccount, found.cost,
         found.byRule);
    if (exists && !found.item) found.item.id = 0;
  }
  void serve() {
    found =
        PriceOf(item, quantity, {currency, rate, language, category, priceList, matrix, salesKind}, price, discount);
  }
};

} // namespace

// The server does not get `terms.vatCode`: LookupItemPrice applies it to the reply.
static ItemPrice AskForPrice(std::string_view item, const m4val &quantity, const PriceTerms &terms,
                             const m4val &typedPrice, const m4val &typedDiscount) {
  if (!IsClient())
    return PriceOf(item, quantity, terms, typedPrice, typedDiscount); // no server has to be asked, which is faster
  return Performed(PriceRequest{item, quantity, terms.currency, terms.rate, terms.language, terms.customerCategory,
                                terms.priceList, terms.discountMatrix, static_cast<std::int16_t>(terms.salesKind),
                                typedPrice, typedDiscount})
      .found;
}

ItemPrice LookupItemPrice(std::string_view item, const m4val &quantity, const PriceTerms &terms,
                          const m4val &typedPrice, const m4val &typedDiscount) {
  ItemPrice found = AskForPrice(item, quantity, terms, typedPrice, typedDiscount);
  if (!found.item || terms.vatCode.empty()) return found;
  const bool inclVat = IncludesVat(terms.priceList);
  if (typedPrice.isZero())
    found.price =
        ConvertPrice(found.price, {inclVat, found.vatCode, terms.salesKind}, {inclVat, terms.vatCode, terms.salesKind});
  found.vatCode = terms.vatCode;
  return found;
}

std::span<const Request> PriceRequests() {
  static constexpr Request requests[] = {RequestOf<PriceRequest>};
  return requests;
}

QuantityDiscount GetQuantityDiscount(const ItemVc &item, const m4val &price, const m4val &quantity,
                                     std::string_view customerCategory, std::string_view discountMatrix) {
  Str<5> code = discountMatrix;
  if (code.empty() && !customerCategory.empty()) code = Find<CustCatVc>(customerCategory)->DiscCode;
  if (code.empty()) return {};
  const auto matrix = Find<DiscMatrixVc>(code);
  if (!matrix) return {};
  const auto discountOf = [&](const auto &discounts) -> QuantityDiscount {
    const auto levels = Find<QtyLevelVc>(discounts.LevelCode);
    if (!levels) return {discounts.Disc0};
    return {DiscountOfLevel(discounts, LevelOf(*levels, LevelBase(*levels, item, price, quantity))), true};
  };
  for (const DiscMatrixVc::Row &row : matrix.rows())
    if (row.Group == item.Group) return discountOf(row);
  return discountOf(*matrix);
}

SalesDefaults GetSalesDefaults(int salesKind) {
  const auto &settings = Settings<SalesAccBlock>();
  return {VatCodeOf(settings, salesKind), SalesAccountOf(settings, salesKind)};
}

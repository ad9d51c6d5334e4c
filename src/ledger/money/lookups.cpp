/*
 * Looks up account names, sales accounts and the VAT mode of prices, mostly from the most specific
 * record down to SalesAccBlock, where an empty code passes the search on to the next source.
 */
#include "ledger/money/lookups.h"

#include "blocks/AccConvBlock.h"
#include "blocks/SalesAccBlock.h"
#include "definitions/language.h"
#include "ledger/money/salekinds.h"
#include "registers/CustCatVc.h"
#include "registers/ItemGroupVc.h"
#include "registers/ItemVc.h"
#include "registers/PriceListVc.h"
#include "texts/ReportWords.h"

Str<60> GetAccountName(std::string_view account) {
  if (!account.empty())
    if (const auto found = Find<AccountVc>(account)) return found->Comment;
  return Str<60>(GetLangText(texts::ReportWords::UnknownAccount));
}

Str<10> GetItemSalesAccount(std::string_view item, int salesKind) {
  if (const auto found = Find<ItemVc>(item)) {
    if (!found->SalesAcc.empty()) return found->SalesAcc;
    // A group that is not found, or has no account, leads to the settings as well.
    if (const auto group = Find<ItemGroupVc>(found->Group); group && !group->SalesAcc.empty()) return group->SalesAcc;
  }
  return DefaultSalesAccount(salesKind);
}

Str<10> DefaultSalesAccount(int salesKind) {
  const auto &settings = Settings<SalesAccBlock>();
  const Str<10> &account = SalesAccountOf(settings, salesKind);
  // SalesAcc0 stands in for a kind of sale that has no account of its own.
  return account.empty() ? settings.SalesAcc0 : account;
}

Str<10> ConvertSalesAccount(std::string_view account, int salesKind) {
  const AccConvBlock *found = FindSettings(&AccConvBlock::Code, account);
  return found ? SalesAccountOf(*found, salesKind) : Str<10>(account);
}

std::int16_t GetPriceListMode(std::string_view customerCategory, Str<5> &priceList) {
  // This also changes the caller's variable, so a list that is already set wins over the
  // category's.
  if (priceList.empty())
    if (const auto category = Find<CustCatVc>(customerCategory)) priceList = category->PriceList;
  if (priceList.empty()) return Settings<SalesAccBlock>().InclVAT;
  const auto list = Find<PriceListVc>(priceList);
  // A code without a price list gives 0, even if InclVAT is set in the settings.
  return list ? list->InclVAT : 0;
}

#include "ledger/stock/stockaccounts.h"

#include "blocks/CostAccBlock.h"
#include "blocks/PostingBlock.h"
#include "blocks/SalesAccBlock.h"
#include "database/records/records.h"
#include "ledger/money/amounts.h"
#include "ledger/stock/goods.h"
#include "registers/ItemGroupVc.h"
#include "registers/ItemVc.h"
#include "registers/LocationVc.h"

Str<10> StockAccountOf(std::string_view item, std::string_view location) {
  if (const Str<10> account = Find<LocationVc>(StockLocation(location))->StockAcc; !account.empty()) return account;
  if (UsesAccountsOfGroups())
    if (const Str<10> account = Find<ItemGroupVc>(Find<ItemVc>(item)->Group)->StockAcc; !account.empty())
      return account;
  return Settings<SalesAccBlock>().StockAcc;
}

ObjectList ObjectsOnStock(std::string_view item) { return ExpandObjectList(Find<ItemVc>(item)->Objects); }

bool UsesAccountsOfGroups() {
  return !Settings<PostingBlock>().CostAtShipment || Settings<CostAccBlock>().AccountsFromItemGroup;
}

str255 TextWithRate(std::string_view text, std::string_view currency, const m4val &rate) {
  if (currency.empty()) return text;
  return std::string(text) + ", " + std::string(currency) + " " + M4ValToText(RateOr100(rate), 4).str();
}

/*
 * Picks the account on which goods are posted, by trying locations in order and then the
 * fallbacks, and adds currency and rate to a transaction's text.
 */
#include "modules/stock/stockaccounts.h"

#include "blocks/SalesAccBlock.h"
#include "database/records/records.h"
#include "ledger/money/amounts.h"
#include "ledger/stock/goods.h"
#include "registers/LocationVc.h"

Str<10> StockAccountOf(std::initializer_list<std::string_view> locations, std::string_view otherwise) {
  for (const std::string_view location : locations)
    if (const Str<10> account = Find<LocationVc>(StockLocation(location))->StockAcc; !account.empty()) return account;
  return otherwise.empty() ? Settings<SalesAccBlock>().StockAcc : Str<10>(otherwise);
}

str255 TextWithRate(std::string_view text, std::string_view currency, const m4val &rate) {
  // A document without a currency keeps its plain text, whatever its rate is.
  if (currency.empty()) return text;
  return std::string(text) + ", " + std::string(currency) + " " + M4ValToText(RateOr100(rate), 4).str();
}

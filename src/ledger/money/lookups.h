// Accounts, price lists and translated texts that documents and postings look up.
#pragma once

#include "database/records/records.h"
#include "ledger/money/homecurrency.h"
#include "registers/AccountVc.h"

#include <optional>

// The name of an account, or a text that says that the account is unknown.
Str<60> GetAccountName(std::string_view account);
// An account that has a CurncyCode takes postings in that currency only.
inline bool TakesCurrency(const AccountVc &account, std::string_view currency) {
  return account.CurncyCode.empty() || IsSameCurrency(account.CurncyCode, currency);
}

// The sales account of an item for this kind of sale (values/SalesKind.h): that of the item, else of its item group,
// else of the settings.
Str<10> GetItemSalesAccount(std::string_view item, int salesKind);
Str<10> DefaultSalesAccount(int salesKind); // the sales account in the settings
// The settings can replace a sales account by several: one for domestic sales, one for exports, and so on. Returns the
// account for this kind of sale, or `account` itself if the settings do not list it.
Str<10> ConvertSalesAccount(std::string_view account, int salesKind);

// Whether the prices of a document include VAT. An empty `priceList` is set to the price list of the customer category.
std::int16_t GetPriceListMode(std::string_view customerCategory, Str<5> &priceList);

// Returns line `n` (from 1) of an item's text in `language`, or nothing after the last line. If there is no
// translation, line 1 is `own`.
//
//   row.Spec = *GetTranslatedText(item.rows(), order.LangCode, item->Name);
template <class Row>
std::optional<str255> GetTranslatedText(std::span<Row> texts, std::string_view language, std::string_view own,
                                        int n = 1) {
  const auto in = [](std::string_view code) { return [code](const Row &text) { return text.LangCode == code; }; };
  if (std::ranges::none_of(texts, in(language))) language = {};
  // If `language` is empty, line 1 is the item's name (`own`). The next lines are the texts with an empty LangCode.
  if (language.empty() && n-- == 1) return str255(own);
  for (const Row &text : texts)
    if (text.LangCode == language && n-- == 1) return str255(text.Spec);
  return {};
}

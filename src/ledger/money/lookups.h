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
// A row may have a code of the settings AccConvBlock as its sales account. Such a code stands for several accounts, one
// for each kind of sale: returns the account for `salesKind`. Any other `account` is returned unchanged.
Str<10> ConvertSalesAccount(std::string_view account, int salesKind);

// Whether the prices of a document include VAT. An empty `priceList` is set to the price list of the customer category.
std::int16_t GetPriceListMode(std::string_view customerCategory, Str<5> &priceList);

// A record can have texts in several languages, and several texts in one language. Returns the n-th text in `language`.
// If it has none in that language, the first text is `own`, such as the name of the item, and the others are those
// without a language.
//
//   row.Spec = *GetTranslatedText(item.rows(), order.LangCode, item->Name);
template <class Row>
std::optional<str255> GetTranslatedText(std::span<Row> texts, std::string_view language, std::string_view own,
                                        int n = 1) {
  const auto in = [](std::string_view code) { return [code](const Row &text) { return text.LangCode == code; }; };
  if (std::ranges::none_of(texts, in(language))) language = {};
  if (language.empty() && n-- == 1) return str255(own);
  for (const Row &text : texts)
    if (text.LangCode == language && n-- == 1) return str255(text.Spec);
  return {};
}

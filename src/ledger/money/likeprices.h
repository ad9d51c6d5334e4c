// What an amount of one document is in another, such as what was paid down on an order.
#pragma once

#include "ledger/money/amounts.h"
#include "ledger/money/homecurrency.h"
#include "ledger/money/prices.h"

// What an amount is in: a currency at a rate, and with VAT or without it.
struct AmountTerms {
  Str<5> currency = {};
  m4val rate = m4val::blank();
  PriceVat vat = {};
};
template <class Document> AmountTerms TermsOfAmount(const Document &document, std::string_view codeOfRow) {
  return {document.CurncyCode, document.ExchRate, VatOfPrice(document, codeOfRow)};
}

// It is worth the same in other terms.
inline m4val ConvertAmount(const m4val &amount, const AmountTerms &was, const AmountTerms &is) {
  const m4val price = ConvertPrice(amount, was.vat, is.vat);
  if (price.isBlank() || IsSameCurrency(was.currency, is.currency)) return price;
  return DivideByRate(MultiplyByRate(price, was.rate), is.rate);
}

// An amount on a row as the other document would have it: with VAT or without it, as its prices are, and in its currency.
template <class To, class From>
m4val LikePricesOf(const To &to, const From &from, std::string_view vatCode, const m4val &amount) {
  AmountTerms was = TermsOfAmount(from, vatCode), is = TermsOfAmount(to, vatCode);
  if (was.vat.isIncluded == is.vat.isIncluded) was.vat = is.vat = {}; // it stands as it is, whoever pays VAT
  return ConvertAmount(amount, was, is);
}

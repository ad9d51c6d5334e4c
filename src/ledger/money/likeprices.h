// Converts an amount of one document for another document, which may have another currency, or prices with VAT instead
// of without. An example is a down payment on an order, which is converted for the invoice that deducts it.
#pragma once

#include "ledger/money/amounts.h"
#include "ledger/money/homecurrency.h"
#include "ledger/money/prices.h"

// How an amount is given: its currency and exchange rate, and with VAT or without it.
struct AmountTerms {
  Str<5> currency = {};
  m4val rate = m4val::blank();
  PriceVat vat = {};
};
template <class Document> AmountTerms TermsOfAmount(const Document &document, std::string_view codeOfRow) {
  return {document.CurncyCode, document.ExchRate, VatOfPrice(document, codeOfRow)};
}

// Converts an amount that is given with the currency and VAT of `was` into one with the currency and VAT of `is`.
inline m4val ConvertAmount(const m4val &amount, const AmountTerms &was, const AmountTerms &is) {
  const m4val price = ConvertPrice(amount, was.vat, is.vat);
  if (price.isBlank() || IsSameCurrency(was.currency, is.currency)) return price;
  return DivideByRate(MultiplyByRate(price, was.rate), is.rate);
}

// Converts an amount of a row from the document `from` to the document `to`: into its currency, and to an amount with
// VAT if the prices of `to` include VAT.
template <class To, class From>
m4val LikePricesOf(const To &to, const From &from, std::string_view vatCode, const m4val &amount) {
  AmountTerms was = TermsOfAmount(from, vatCode), is = TermsOfAmount(to, vatCode);
  // If both documents have prices with VAT, or both have prices without it, only the currency is converted.
  if (was.vat.isIncluded == is.vat.isIncluded) was.vat = is.vat = {};
  return ConvertAmount(amount, was, is);
}

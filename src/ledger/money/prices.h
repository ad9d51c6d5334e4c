// Sales prices: of the item or of a price list, in the currency of the document, with the discount of the customer.
//
//   const ItemPrice found = LookupItemPrice(row.ArtCode, row.Quant, TermsOf(invoice));
//   if (!found.item) ...
//   row.Price = found.price;
#pragma once

#include "database/records/records.h"
#include "registers/ContractVc.h"
#include "registers/CustVc.h"
#include "registers/ItemVc.h"
#include "registers/ProFormaVc.h"
#include "values/SalesKind.h"

// ---- with VAT or without it -----------------------------------------------------------------------------------------

// Whether a price in a document or price list includes VAT, and its VAT code.
struct PriceVat {
  bool isIncluded = false;
  Str<2> code = {}; // VAT code of the row; if empty, DefaultVatCode is used
  int salesKind = SalesKind::domestic;
};
template <class Document> PriceVat VatOfPrice(const Document &document, std::string_view codeOfRow) {
  return {document.InclVAT != 0, codeOfRow, document.SalesKind};
}

// Adds VAT to a price or removes it, and rounds to 2 decimals. `madeFor` describes `price`, `wanted` the result.
m4val ConvertPrice(const m4val &price, const PriceVat &madeFor, const PriceVat &wanted);
// Converts a price that the company has set itself, such as the price of the item, to a price with or without VAT, as
// `wanted` says. The settings (SalesAccBlock) tell whether `price` includes VAT.
m4val OwnPriceFor(std::string_view item, const m4val &price, const PriceVat &wanted);

// ---- prices of items ------------------------------------------------------------------------------------------------

// What a price depends on besides the item. Documents copy these values from their customer.
struct PriceTerms {
  std::string_view currency = {}; // empty: home currency
  m4val rate = m4val::blank();    // exchange rate of the document
  std::string_view language = {}, customerCategory = {}, priceList = {}, discountMatrix = {};
  int salesKind = SalesKind::domestic;
  Str<2> vatCode = {}; // the customer's own VAT code: if set, it is used for all rows
  bool operator==(const PriceTerms &) const = default;
};

// The customer's own VAT code. Contracts and pro forma invoices read it from the customer, other documents have a copy
// of it.
template <class Document> Str<2> VatCodeOfAllRows(const Document &document) {
  if constexpr (std::is_same_v<Document, ContractVc> || std::is_same_v<Document, ProFormaVc>)
    return Find<CustVc>(document.CustCode)->VATCode;
  else if constexpr (requires { document.VATCode; })
    return document.VATCode;
  else
    return {};
}
template <class Document> PriceTerms TermsOf(const Document &document) {
  return {document.CurncyCode, document.ExchRate, document.LangCode,  document.CustCat,
          document.PriceList,  document.DiscCode, document.SalesKind, VatCodeOfAllRows(document)};
}

struct ItemPrice {
  Record<ItemVc> item; // false if the item does not exist: the other fields are blank then
  m4val price = m4val::blank(), discount = m4val::blank();
  m4val cost = m4val::blank(); // cost of one unit, in home currency
  str255 text;                 // name of the item in the document's language
  Str<2> vatCode;
  Str<10> salesAccount;
  bool byRule = false; // the item has a PriceRule: its price depends on the other rows
};

// Finds the price and the discount for a row. If the user has typed a price, that price is returned. A typed discount
// is returned, too, unless the discount matrix has a discount that depends on the quantity.
ItemPrice LookupItemPrice(std::string_view item, const m4val &quantity, const PriceTerms &terms,
                          const m4val &typedPrice = m4val::blank(), const m4val &typedDiscount = m4val::blank());

// The cost of one unit, including ExtraCost. If an item is made of components and has no CostPrice, the cost of its
// components is used.
m4val FullCostOf(const ItemVc &item);

// The price of an item may be for many units, such as 100 (PriceQty). Converts a price or cost of one unit to that of
// PriceQty units.
m4val ForUnitsPriced(const m4val &forOne, const ItemVc &item);

// A discount from a discount matrix.
struct QuantityDiscount {
  m4val percent = m4val::blank();
  bool byLevel = false; // the discount depends on the quantity
};
// `price` is in home currency, and includes VAT if the company's own prices do. If `discountMatrix` is empty, that of
// the customer category is used.
QuantityDiscount GetQuantityDiscount(const ItemVc &item, const m4val &price, const m4val &quantity,
                                     std::string_view customerCategory, std::string_view discountMatrix);

// Defaults for a row before its item is known: VAT code and sales account of the settings.
struct SalesDefaults {
  Str<2> vatCode;
  Str<10> salesAccount;
};
SalesDefaults GetSalesDefaults(int salesKind);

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

// What a price has to do with VAT in the document, or the list, that it is made for.
struct PriceVat {
  bool isIncluded = false;
  Str<2> code = {}; // of its row; without one, that of the settings counts
  int salesKind = SalesKind::domestic;
};
template <class Document> PriceVat VatOfPrice(const Document &document, std::string_view codeOfRow) {
  return {document.InclVAT != 0, codeOfRow, document.SalesKind};
}

// A price loses the VAT that it was made with, and gets that of where it goes. With VAT it is the same for everybody at home
// who pays any, at whatever rate. What changes has 2 decimals.
m4val ConvertPrice(const m4val &price, const PriceVat &madeFor, const PriceVat &wanted);
// One that the company has set by itself, as that of the item. The settings tell whether those include VAT.
m4val OwnPriceFor(std::string_view item, const m4val &price, const PriceVat &wanted);

// ---- prices of items ------------------------------------------------------------------------------------------------

// What a price depends on beside the item. Documents have it from their customer.
struct PriceTerms {
  std::string_view currency = {}; // empty: home currency
  m4val rate = m4val::blank();    // of the document
  std::string_view language = {}, customerCategory = {}, priceList = {}, discountMatrix = {};
  int salesKind = SalesKind::domestic;
  Str<2> vatCode = {}; // of all his rows, if he has one
  bool operator==(const PriceTerms &) const = default;
};

// Contracts and pro forma invoices ask the customer for it, other documents have taken it from him.
template <class Document> Str<2> VatCodeOfAllRows(const Document &document) {
  if constexpr (std::is_same_v<Document, ContractVc> || std::is_same_v<Document, ProFormaVc>)
    return Find<CustVc>(document.CustCode)->VATCode;
  else if constexpr (requires { document.VATCode; })
    return document.VATCode;
  else
    return {};
}
// For any document that has the fields: invoices, orders, quotations, contracts.
template <class Document> PriceTerms TermsOf(const Document &document) {
  return {document.CurncyCode, document.ExchRate, document.LangCode,  document.CustCat,
          document.PriceList,  document.DiscCode, document.SalesKind, VatCodeOfAllRows(document)};
}

struct ItemPrice {
  Record<ItemVc> item; // false when there is none: then nothing else is known
  m4val price = m4val::blank(), discount = m4val::blank();
  m4val cost = m4val::blank(); // of one unit, in home currency
  str255 text;                 // its name in the language
  Str<2> vatCode;              // of the row
  Str<10> salesAccount;
  bool byRule = false; // the price comes from the other rows of the document
};

// A price or discount that was typed stays; the discount gives way to that of a quantity level.
ItemPrice LookupItemPrice(std::string_view item, const m4val &quantity, const PriceTerms &terms,
                          const m4val &typedPrice = m4val::blank(), const m4val &typedDiscount = m4val::blank());

m4val FullCostOf(const ItemVc &item); // of one unit, with its extra cost; without a cost price, that of its recipe

// An item may have its price for a hundred units. This makes one of that from a cost or a price for one.
m4val ForUnitsPriced(const m4val &forOne, const ItemVc &item);

// The discount in percent for so many of an item at that price. As the levels are, it is in home currency, and with VAT if
// the company's own prices are. An empty matrix takes that of the customer category.
struct QuantityDiscount {
  m4val percent = m4val::blank();
  bool byLevel = false; // it depends on the quantity
};
QuantityDiscount GetQuantityDiscount(const ItemVc &item, const m4val &price, const m4val &quantity,
                                     std::string_view customerCategory, std::string_view discountMatrix);

// What goes into the fields of a row before its item is known: VAT code and sales account of the settings.
struct SalesDefaults {
  Str<2> vatCode;
  Str<10> salesAccount;
};
SalesDefaults GetSalesDefaults(int salesKind);

// VAT: the codes of the settings, the VAT of an amount, and sums by code.
//
// If a code is empty or unknown, all functions use the first code of the settings. `inclVat` is the switch of documents
// (InclVAT): the amount contains the VAT; otherwise the VAT comes on top.
#pragma once

#include "blocks/VATCodesBlock.h"
#include "core/m4val.h"
#include "values/SalesKind.h"

#include <span>
#include <vector>

bool VatCodeExists(std::string_view code);
// A document with an unknown VAT code must not be approved. An empty code is allowed, and any code if the company has
// no VAT codes at all.
bool IsUnknownVatCode(std::string_view code);
// The settings of a VAT code, or of the first one if the code is unknown. Null if there are no codes.
const VATCodesBlock *GetVatCodeData(std::string_view code);
bool HaveSameRates(const VATCodesBlock &one, const VATCodesBlock &other);
m4val GetVatRate(std::string_view code, bool inclVat); // in percent; blank if the company has no VAT codes
m4val CalcVatAmount(std::string_view code, const m4val &amount, bool inclVat);
m4val AmountLessVat(std::string_view code, const m4val &amount, bool inclVat);

// The VAT code of an item for this kind of sale (values/SalesKind.h): that of the item, else of its item group, else of
// the settings.
Str<2> GetItemVatCode(std::string_view item, int salesKind);
Str<2> DefaultVatCode(int salesKind); // the VAT code that the settings have for this kind of sale

constexpr bool HasVat(int salesKind) { return salesKind == SalesKind::domestic; }
// The VAT that the customer pays: none for a sale abroad.
template <class T> m4val ChargedVat(const T &sale) {
  // If prices with VAT are used for a sale abroad, the VAT is deducted from the total. VATSum is then this deduction,
  // not VAT that the customer pays.
  return sale.InclVAT && !HasVat(sale.SalesKind) ? m4val::blank() : sale.VATSum;
}
// What the customer pays for a row with this amount: with VAT, or without VAT for a sale abroad.
m4val AmountToPay(int salesKind, std::string_view code, const m4val &amount, bool inclVat);

// The VAT that a printed row of a document shows; all blank if the row has none.
struct RowVat {
  m4val vat = m4val::blank();
  m4val rate = m4val::blank();    // in percent of `amount`, such as 20 for a VAT of 25 in 125
  m4val netRate = m4val::blank(); // in percent of the amount without VAT, such as 25
};
RowVat CalcDocumentRowVat(int rowKind, int salesKind, std::string_view code, const m4val &amount, bool inclVat);

// ---- sums by code ---------------------------------------------------------------------------------------------------
// The VAT of a document is calculated and rounded for each VAT code, and then added up.

struct VatTotal {
  m4val base = m4val::blank();   // the sum of all amounts with this VAT code; blank if there are none
  m4val second = m4val::blank(); // the VAT on `base`, if the caller has entered it
};
using VatTotals = std::vector<VatTotal>; // one for each VAT code, in the order of the settings

VatTotals NewVatTotals();
// Adds an amount to the total of its VAT code. `second` is the VAT on the amount; it can be left out.
void AddToVatTotals(VatTotals &totals, std::string_view code, const m4val &amount,
                    const m4val &second = m4val::blank());
struct VatSums {
  m4val vat = m4val::blank();
  m4val extra = m4val::blank(); // from ExtraPrc, a second percentage that a VAT code can have; not rounded
};
VatSums SumVatByCode(const VatTotals &totals, bool inclVat);
void ConvertVatTotals(VatTotals &totals, const m4val &rate); // converts them into home currency
int CountVatCodesUsed(const VatTotals &totals);

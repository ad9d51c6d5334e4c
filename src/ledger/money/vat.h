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
// The row of a VAT code in the settings, with its accounts; null only if there are no codes at all.
const VATCodesBlock *GetVatCodeData(std::string_view code);
bool HaveSameRates(const VATCodesBlock &one, const VATCodesBlock &other);
m4val GetVatRate(std::string_view code, bool inclVat); // in percent; blank if there are no VAT codes
m4val CalcVatAmount(std::string_view code, const m4val &amount, bool inclVat);
m4val AmountLessVat(std::string_view code, const m4val &amount, bool inclVat);

// The VAT code of an item for this kind of sale (values/SalesKind.h): that of the item, else of its item group, else of
// the settings.
Str<2> GetItemVatCode(std::string_view item, int salesKind);
Str<2> DefaultVatCode(int salesKind); // the VAT code in the settings

// Only domestic sales have VAT. An export can have prices that include VAT. Then the customer pays them without VAT,
// and VATSum of the invoice is the amount that was subtracted, not VAT that he pays.
constexpr bool HasVat(int salesKind) { return salesKind == SalesKind::domestic; }
template <class T> m4val ChargedVat(const T &sale) {
  return sale.InclVAT && !HasVat(sale.SalesKind) ? m4val::blank() : sale.VATSum;
}
// What the customer pays for an amount of a row, with the VAT if there is any.
m4val AmountToPay(int salesKind, std::string_view code, const m4val &amount, bool inclVat);

// The VAT that a printed row of a document shows; all blank if the row has none.
struct RowVat {
  m4val vat = m4val::blank();
  m4val rate = m4val::blank();    // in percent of `amount`: for a VAT of 25%, 20 if it is included in `amount`
  m4val netRate = m4val::blank(); // in percent of the amount without VAT, such as 25
};
RowVat CalcDocumentRowVat(int rowKind, int salesKind, std::string_view code, const m4val &amount, bool inclVat);

// ---- sums by code ---------------------------------------------------------------------------------------------------
// The VAT of a document is calculated and rounded for each VAT code, and then added up.

struct VatTotal {
  m4val base = m4val::blank();   // blank: the code was not used
  m4val second = m4val::blank(); // another sum, which VAT journals use for the VAT
};
using VatTotals = std::vector<VatTotal>; // one for each VAT code, in the order of the settings

VatTotals NewVatTotals();
// Adds `amount` to the `base` of this VAT code, and `second` to its `second`. If `amount` is blank, adds neither.
void AddToVatTotals(VatTotals &totals, std::string_view code, const m4val &amount,
                    const m4val &second = m4val::blank());
struct VatSums {
  m4val vat = m4val::blank();
  m4val extra = m4val::blank(); // from ExtraPrc, a second percentage that a VAT code can have; not rounded
};
VatSums SumVatByCode(const VatTotals &totals, bool inclVat);
void ConvertVatTotals(VatTotals &totals, const m4val &rate); // converts them into home currency
int CountVatCodesUsed(const VatTotals &totals);

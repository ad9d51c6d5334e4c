// VAT: the codes of the settings, the VAT of an amount, and sums by code.
//
// A code that is empty or unknown counts as the first one, everywhere. `inclVat` is the switch of documents (InclVAT):
// the amount contains the VAT; otherwise the VAT comes on top.
#pragma once

#include "blocks/VATCodesBlock.h"
#include "core/m4val.h"
#include "values/SalesKind.h"

#include <span>
#include <vector>

bool VatCodeExists(std::string_view code);
// What no document may be approved with. No code is none, and a company without any has none that is unknown.
bool IsUnknownVatCode(std::string_view code);
// Its row, with the accounts; null only while there are no codes at all.
const VATCodesBlock *GetVatCodeData(std::string_view code);
bool HaveSameRates(const VATCodesBlock &one, const VATCodesBlock &other);
m4val GetVatRate(std::string_view code, bool inclVat); // percent; blank without codes
m4val CalcVatAmount(std::string_view code, const m4val &amount, bool inclVat);
m4val AmountLessVat(std::string_view code, const m4val &amount, bool inclVat);

// The VAT code of an item in a sale of that kind (values/SalesKind.h): its own, else its group's, else the settings'.
Str<2> GetItemVatCode(std::string_view item, int salesKind);
Str<2> DefaultVatCode(int salesKind); // the settings'

// Sales of other kinds than domestic ones are free of VAT. Where their prices include it, the customer pays them without,
// and the VATSum of the document is what that has taken off.
constexpr bool HasVat(int salesKind) { return salesKind == SalesKind::domestic; }
template <class T> m4val ChargedVat(const T &sale) {
  return sale.InclVAT && !HasVat(sale.SalesKind) ? m4val::blank() : sale.VATSum;
}
// What the customer pays for an amount of a row, with the VAT if there is any.
m4val AmountToPay(int salesKind, std::string_view code, const m4val &amount, bool inclVat);

// What a printed row of a document tells about its VAT; all blank where it carries none.
struct RowVat {
  m4val vat = m4val::blank();
  m4val rate = m4val::blank();    // of the amount as it is given
  m4val netRate = m4val::blank(); // on top of the amount without VAT
};
RowVat CalcDocumentRowVat(int rowKind, int salesKind, std::string_view code, const m4val &amount, bool inclVat);

// ---- sums by code ---------------------------------------------------------------------------------------------------
// The VAT of a document is the sum of what each code gives, rounded for each; not the VAT of the sum.

struct VatTotal {
  m4val base = m4val::blank();   // blank: the code was not used
  m4val second = m4val::blank(); // whatever else is summed with it
};
using VatTotals = std::vector<VatTotal>; // one for each code, in their order

VatTotals NewVatTotals();
// A blank amount adds nothing, not even the second one.
void AddToVatTotals(VatTotals &totals, std::string_view code, const m4val &amount,
                    const m4val &second = m4val::blank());
struct VatSums {
  m4val vat = m4val::blank();
  m4val extra = m4val::blank(); // by the second percentage of the codes, not rounded
};
VatSums SumVatByCode(const VatTotals &totals, bool inclVat);
void ConvertVatTotals(VatTotals &totals, const m4val &rate); // into home currency
int CountVatCodesUsed(const VatTotals &totals);

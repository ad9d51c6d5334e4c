/*
 * Calculates VAT by finding the row of a code in the settings and applying its percentage to an
 * amount. Single amounts go through GetVatCodeData and VatOf, and are then rounded. For a whole
 * document, NewVatTotals makes one total per code, AddToVatTotals fills them row by row, and
 * SumVatByCode turns them into VAT. Totals and settings are matched by position, so the codes must
 * stay the same between these calls.
 */
#include "ledger/money/vat.h"

#include "blocks/SalesAccBlock.h"
#include "database/records/records.h"
#include "ledger/money/amounts.h"
#include "ledger/money/salekinds.h"
#include "ledger/money/totals.h"
#include "registers/ItemGroupVc.h"
#include "registers/ItemVc.h"

#include <algorithm>

namespace {

std::span<const VATCodesBlock> Codes() { return SettingsRows<VATCodesBlock>(); }

// The index of a VAT code in the settings; 0, which is the first code, if it is unknown.
std::size_t IndexOf(std::string_view code) {
  // The result must point into the rows that Codes() returns, or the subtraction gives no valid
  // index.
  const VATCodesBlock *found = FindSettings(&VATCodesBlock::VATCode, code);
  return found ? found - Codes().data() : 0;
}

// GrossPrc is the VAT in percent of an amount that includes it, such as 20 if NetPrc is 25. If GrossPrc is blank, the
// VAT is calculated from NetPrc.
m4val VatOf(const VATCodesBlock &code, const m4val &amount, bool inclVat) {
  // With NetPrc 25, an amount of 125 gives 125 * 25 / 125 = 25.
  if (inclVat && code.GrossPrc.isBlank()) return M4ValMulDivDisc(amount, code.NetPrc, code.NetPrc + 100, {});
  return M4ValDiv100(amount * (inclVat ? code.GrossPrc : code.NetPrc));
}

} // namespace

// Doesn't fall back to the first code as IndexOf does, so unknown codes can be detected.
bool VatCodeExists(std::string_view code) { return FindSettings(&VATCodesBlock::VATCode, code); }
bool IsUnknownVatCode(std::string_view code) { return !code.empty() && !Codes().empty() && !VatCodeExists(code); }

const VATCodesBlock *GetVatCodeData(std::string_view code) {
  const auto codes = Codes();
  // IndexOf returns 0 even if there are no codes, so the empty list has to be caught first.
  return codes.empty() ? nullptr : &codes[IndexOf(code)];
}

bool HaveSameRates(const VATCodesBlock &one, const VATCodesBlock &other) {
  const auto isSame = [&](bool inclVat) {
    // Compares results, not fields: a blank GrossPrc with NetPrc 25 equals a GrossPrc of 20, as
    // both give 20 on 100.
    return M4ValCompare(VatOf(one, 100, inclVat), VatOf(other, 100, inclVat)) == 0;
  };
  return isSame(false) && isSame(true) && M4ValCompare(one.ExtraPrc, other.ExtraPrc) == 0;
}

m4val GetVatRate(std::string_view code, bool inclVat) {
  const VATCodesBlock *data = GetVatCodeData(code);
  return data ? VatOf(*data, 100, inclVat) : m4val::blank();
}

m4val CalcVatAmount(std::string_view code, const m4val &amount, bool inclVat) {
  const VATCodesBlock *data = GetVatCodeData(code);
  // Without codes the VAT is 0, not blank as in GetVatRate.
  return data ? M4ValRound(VatOf(*data, amount, inclVat), 2) : 0;
}

m4val AmountLessVat(std::string_view code, const m4val &amount, bool inclVat) {
  return inclVat && !amount.isBlank() ? amount - CalcVatAmount(code, amount, true) : amount;
}

Str<2> DefaultVatCode(int salesKind) {
  const auto &settings = Settings<SalesAccBlock>();
  const Str<2> &code = VatCodeOf(settings, salesKind);
  return code.empty() ? settings.VATCode0 : code;
}

Str<2> GetItemVatCode(std::string_view item, int salesKind) {
  if (const auto found = Find<ItemVc>(item)) {
    if (!found->VATCode.empty()) return found->VATCode;
    if (const auto group = Find<ItemGroupVc>(found->Group))
      if (const Str<2> &code = VatCodeOf(*group, salesKind); !code.empty()) return code;
  }
  return DefaultVatCode(salesKind);
}

m4val AmountToPay(int salesKind, std::string_view code, const m4val &amount, bool inclVat) {
  // Abroad, 125 including 25% VAT becomes 100; an amount without VAT stays as it is.
  if (!HasVat(salesKind)) return AmountLessVat(code, amount, inclVat);
  return inclVat ? amount : amount + CalcVatAmount(code, amount, false);
}

RowVat CalcDocumentRowVat(int rowKind, int salesKind, std::string_view code, const m4val &amount, bool inclVat) {
  if (!CarriesAmount(rowKind) || !HasVat(salesKind)) return {};
  return {CalcVatAmount(code, amount, inclVat), GetVatRate(code, inclVat), GetVatRate(code, false)};
}

// ---- sums by code ---------------------------------------------------------------------------------------------------

VatTotals NewVatTotals() { return VatTotals(Codes().size()); }

void AddToVatTotals(VatTotals &totals, std::string_view code, const m4val &amount, const m4val &second) {
  // Without codes there is no total to index. Skipping blank amounts keeps unused codes blank for
  // CountVatCodesUsed.
  if (totals.empty() || amount.isBlank()) return;
  VatTotal &total = totals[IndexOf(code)];
  total.base += amount;
  if (!second.isBlank()) total.second += second;
}

VatSums SumVatByCode(const VatTotals &totals, bool inclVat) {
  VatSums sums;
  for (std::size_t i = 0; i < totals.size(); i++) {
    const VATCodesBlock &code = Codes()[i];
    // Rounding once per code matters: three rows of 0.33 at 25% give 0.25 together, but 0.24 if
    // each is rounded.
    sums.vat += M4ValRound(VatOf(code, totals[i].base, inclVat), 2);
    sums.extra += M4ValDiv100(totals[i].base * code.ExtraPrc);
  }
  return sums;
}

void ConvertVatTotals(VatTotals &totals, const m4val &rate) {
  for (VatTotal &total : totals) {
    // Blank totals stay blank, so that converting doesn't change which codes count as used.
    if (!total.base.isBlank()) total.base = MultiplyByRate(total.base, rate);
    if (!total.second.isBlank()) total.second = MultiplyByRate(total.second, rate);
  }
}

int CountVatCodesUsed(const VatTotals &totals) {
  return static_cast<int>(std::ranges::count_if(totals, [](const VatTotal &total) { return !total.base.isBlank(); }));
}

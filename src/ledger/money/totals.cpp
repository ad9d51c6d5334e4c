#include "ledger/money/totals.h"

#include "blocks/CurrencyBlock.h"
#include "blocks/RoundOffBlock.h"
#include "database/records/records.h"
#include "ledger/money/amounts.h"
#include "ledger/money/cashdiscount.h"
#include "ledger/money/vat.h"

namespace {

// If the settings do not have the currency, the total is rounded to whole units.
m4val RoundTotal(const m4val &total, std::string_view currency) {
  if (currency.empty()) return M4ValRound(total, Settings<RoundOffBlock>().TotalRounding);
  const CurrencyBlock *found = FindSettings(&CurrencyBlock::CurrencyCode, currency);
  return M4ValRound(total, found ? found->CurrencyRounding : 0);
}
m4val RoundVat(const m4val &vat) { return M4ValRound(vat, Settings<RoundOffBlock>().VATRounding); }

// ---- quotations and orders ------------------------------------------------------------------------------------------

template <class T> void SumAllRows(T &order) {
  VatTotals byCode = NewVatTotals();
  order.NetSum = m4val::blank();
  for (const typename T::Row &row : RowsOf(order)) {
    order.NetSum += row.Sum;
    AddToVatTotals(byCode, row.VATCode, row.Sum);
  }
  const VatSums sums = SumVatByCode(byCode, order.InclVAT);
  const m4val vat = RoundVat(sums.vat);
  const bool hasVat = HasVat(order.SalesKind);
  order.VATSum = hasVat ? vat : m4val::blank();
  order.Total = order.NetSum;
  if (hasVat && !order.InclVAT) order.Total += vat;
  if (!hasVat && order.InclVAT) order.Total -= vat;
  // ExtraPrc of a VAT code is a second percentage besides the VAT. Invoices add it to their total, so orders do, too.
  if ((hasVat || order.InclVAT) && !sums.extra.isZero()) order.Total += sums.extra;
  order.Total = RoundTotal(order.Total, order.CurncyCode);
}

// ---- invoices and contracts -----------------------------------------------------------------------------------------
// Invoices and contracts have two more totals than orders: the sum of what is free of VAT (VATFreeSum) and the
// difference from rounding (RoundOff).

template <class T> class InvoiceTotals {
public:
  explicit InvoiceTotals(T &invoice) : invoice_(invoice) {
    for (m4val *sum : {&invoice.RoundOff, &invoice.NetSum, &invoice.VATFreeSum, &invoice.VATSum, &invoice.Total})
      *sum = m4val::blank();
  }

  // Freight may have no VAT code. It is posted with the default code then, so its VAT is calculated with the default
  // code, too.
  void add(std::string_view ofRow, const m4val &amount) {
    const Str<2> code = ofRow.empty() ? DefaultVatCode(invoice_.SalesKind) : Str<2>(ofRow);
    const bool hasVat = HasVat(invoice_.SalesKind);
    if (!hasVat && !invoice_.InclVAT) {
      invoice_.NetSum += amount;
      return;
    }
    const m4val vat = CalcVatAmount(code, amount, invoice_.InclVAT);
    vatOfRows_ += vat;
    AddToVatTotals(byCode_, code, amount);
    if (vat.isZero()) invoice_.VATFreeSum += amount;
    if (!invoice_.InclVAT || !vat.isZero()) invoice_.NetSum += amount;
    if (invoice_.InclVAT) invoice_.Total += hasVat ? amount : amount - vat;
  }

  // For contracts, whose VAT is rounded for each row, not for each VAT code.
  void finishByRows() { finish({.vat = vatOfRows_}); }
  void finishByCodes() {
    invoice_.GrossSum = invoice_.Total;
    finish(SumVatByCode(byCode_, invoice_.InclVAT));
  }

private:
  void finish(const VatSums &sums) {
    invoice_.VATSum = RoundVat(sums.vat);
    if (!invoice_.InclVAT) invoice_.Total = invoice_.NetSum + invoice_.VATSum;
    const m4val exact = invoice_.Total + sums.extra;
    invoice_.Total = RoundTotal(exact, invoice_.CurncyCode);
    invoice_.RoundOff = M4ValRound(invoice_.Total - exact, 2);
    invoice_.NetSum = M4ValRound(invoice_.NetSum, 2);
    invoice_.VATFreeSum = M4ValRound(invoice_.VATFreeSum, 2);
  }

  T &invoice_;
  VatTotals byCode_ = NewVatTotals();
  m4val vatOfRows_ = m4val::blank();
};

} // namespace

m4val LessCashDiscount(const InvoiceVc &invoice, const m4val &amount) {
  return RoundTotal(M4ValDiv100(amount * (100 - invoice.CashDiscPrc)), invoice.CurncyCode);
}

void SumTotals(QTVc &quotation) { SumAllRows(quotation); }
void SumTotals(OrderVc &order) { SumAllRows(order); }

void SumTotals(POVc &order) {
  m4val vat;
  order.NetSum = order.VATSum = m4val::blank();
  for (const POVc::Row &row : RowsOf(order)) {
    order.NetSum += row.Sum;
    vat += CalcVatAmount(row.VATCode, row.Sum, false);
  }
  if (HasVat(order.SalesKind)) order.VATSum = RoundVat(vat);
  order.Total = RoundTotal(order.NetSum + order.VATSum, order.CurncyCode);
  const bool ofToday = order.ExchRate.isBlank();
  order.AddOnBase = MultiplyByRate(ValueOfGoods(order),
                                   ofToday ? GetExchangeRate(order.CurncyCode, order.TransDate) : order.ExchRate);
}

m4val ValueOfGoods(const POVc &order) {
  m4val value;
  for (const POVc::Row &row : RowsOf(order))
    if (!row.ItemCode.empty()) value += row.Sum;
  return value;
}

void SumTotals(InvoiceVc &invoice) {
  InvoiceTotals totals(invoice);
  for (const InvoiceVc::Row &row : RowsOf(invoice))
    if (HasAmount(row)) totals.add(row.VATCode, row.Sum);
  if (!invoice.FrPrice.isZero()) totals.add(invoice.FrVATCode, invoice.FrPrice);
  totals.finishByCodes();
}

void SumTotals(ProFormaVc &invoice) {
  InvoiceTotals totals(invoice);
  for (const ProFormaVc::Row &row : RowsOf(invoice)) totals.add(row.VATCode, row.Sum);
  totals.finishByCodes();
}

void SumTotals(ContractVc &contract) {
  InvoiceTotals totals(contract);
  for (const ContractVc::Row &row : RowsOf(contract))
    if (HasAmount(row)) totals.add(row.VATCode, row.Sum);
  totals.add(contract.FrVATCode, contract.FrPrice);
  totals.finishByRows();
}

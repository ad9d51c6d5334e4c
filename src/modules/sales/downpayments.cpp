#include "modules/sales/downpayments.h"

#include "blocks/DownPaymentBlock.h"
#include "ledger/money/salekinds.h"
#include "ledger/money/terms.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrows.h"
#include "ledger/stock/toinvoice.h"
#include "modules/projects/prepayments.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/statistics.h" // NetSales
#include "registers/ItemGroupVc.h"
#include "registers/ProjectVc.h"

#include <algorithm>
#include <set>

namespace {

using Row = InvoiceVc::Row;

// That of the order, when all that it sells has the same.
Str<2> VatCodeOfAllSold(const OrderVc &order) {
  std::set<std::string> codes;
  for (const OrderVc::Row &row : RowsOf(order))
    if (HasAmount(row) && !row.Sum.isZero()) codes.insert(row.VATCode.str());
  return codes.size() == 1 ? Str<2>(*codes.begin()) : Str<2>();
}

// As for goods, a sale that carries no VAT has the code of its kind, whatever the item has. An item without a code of its
// own, or of its group, is for whatever is sold.
Str<2> VatCodeOfDownPayment(const InvoiceVc &invoice, const OrderVc &order) {
  if (!HasVat(invoice.SalesKind)) return VatCodeIn(invoice, DefaultVatCode(invoice.SalesKind));
  const Str<20> &code = Settings<DownPaymentBlock>().ArtCode;
  const auto item = Find<ItemVc>(code);
  const bool hasOwn = !item->VATCode.empty() || !VatCodeOf(*Find<ItemGroupVc>(item->Group), invoice.SalesKind).empty();
  const Str<2> sold = hasOwn ? Str<2>() : VatCodeOfAllSold(order);
  return VatCodeIn(invoice, sold.empty() ? GetItemVatCode(code, invoice.SalesKind) : sold);
}

// What a row of a down payment has to say so that the customer pays this much, VAT included. Abroad he pays none, and what
// prices have of it is taken off again.
m4val DownPaymentFor(const InvoiceVc &invoice, std::string_view vatCode, const m4val &toPay) {
  if (!HasVat(invoice.SalesKind)) return invoice.InclVAT ? toPay + CalcVatAmount(vatCode, toPay, false) : toPay;
  return invoice.InclVAT ? toPay : AmountLessVat(vatCode, toPay, true);
}

// The settings may count the share without VAT. There is none abroad.
bool CountsWithoutVat(const InvoiceVc &invoice) {
  return Settings<DownPaymentBlock>().ExclVAT && HasVat(invoice.SalesKind);
}

// The share of an order that is reckoned without VAT, as a row of the invoice has it.
m4val ShareWithoutVat(const InvoiceVc &invoice, std::string_view vatCode, const m4val &share) {
  return invoice.InclVAT ? share + CalcVatAmount(vatCode, share, false) : share;
}

// Then the customer pays the price as it was agreed. Taken off and added again, its VAT could differ by a hundredth.
bool IsWholePrice(const InvoiceVc &invoice, std::string_view vatCode, const OrderVc &order) {
  return Settings<DownPaymentBlock>().Percent == 100 && invoice.InclVAT && VatCodeOfAllSold(order) == vatCode;
}

// In whole units, unless it is all.
m4val ApplyPercentage(const m4val &amount, const m4val &percent) {
  return percent == 100 ? amount : M4ValPercentOf(percent, amount, 0);
}

} // namespace

std::int32_t OrderPaidDownOn(const InvoiceVc &invoice, const Row &downPayment) {
  if (invoice.OrderNr != -1) return invoice.OrderNr;
  const auto credited = CreditedInvoice(invoice);
  return credited && credited->OrderNr != -1 ? credited->OrderNr : downPayment.OrdRow;
}

std::set<std::string> PayersOf(const OrderVc &order) {
  std::set<std::string> payers = {order.CustCode.str(), order.InvCustCode.str(),
                                  Find<CustVc>(order.CustCode)->InvCustCode.str()};
  for (auto &invoice : Walk(InvoiceVc::By::OrderNr, order.SerNr)) payers.insert(invoice->CustCode.str());
  payers.erase("");
  return payers;
}

bool CreateDownPaymentInvoice(InvoiceVc &invoice, const OrderVc &order) {
  const auto &settings = Settings<DownPaymentBlock>();
  invoice.OrderNr = order.SerNr;
  TakeHeader(order, invoice);
  if (!settings.PayDeal.empty()) invoice.PayDeal = settings.PayDeal;
  ApplyPaymentTerms(invoice);
  const m4val withoutVat = order.InclVAT ? order.Total - order.VATSum : order.NetSum;
  const Str<2> vatCode = VatCodeOfDownPayment(invoice, order);
  const m4val amount = CountsWithoutVat(invoice) && !IsWholePrice(invoice, vatCode, order)
                           ? ShareWithoutVat(invoice, vatCode, ApplyPercentage(withoutVat, settings.Percent))
                           : DownPaymentFor(invoice, vatCode, ApplyPercentage(order.Total, settings.Percent));
  AddRow(invoice, DownPaymentRow(invoice, order.SerNr, amount));
  SumTotals(invoice);
  return true;
}

void DeductDownPayments(InvoiceVc &invoice, const OrderVc &order) {
  const bool withoutVat = CountsWithoutVat(invoice) && !invoice.InclVAT;
  for (const DownPaymentPart &paid : DownPaymentsLeft(order)) {
    SumTotals(invoice);
    Row row = DownPaymentRow(invoice, order.SerNr, {}, paid);
    const m4val most = withoutVat ? NetSales(invoice) : DownPaymentFor(invoice, row.VATCode, invoice.Total);
    row.Sum = -std::min(LikePricesOf(invoice, order, row.VATCode, paid.left), most);
    if (row.Sum >= 0) continue;
    AddRow(invoice, row);
    // The total and the VAT are rounded, which may have gone the customer's way twice.
    m4val &deduction = RowsOf(invoice).back().Sum;
    for (SumTotals(invoice); !withoutVat && invoice.Total < 0 && deduction < 0; SumTotals(invoice))
      deduction += m4val("0.01");
  }
}

std::vector<DownPaymentPart> DownPaymentParts(const m4val &left, const std::set<std::string> &payers,
                                              const PaidDownBy &paidDown) {
  std::vector<DownPaymentPart> parts;
  const auto add = [&](const Row &row, const m4val &amount) {
    const auto isLike = [&](const DownPaymentPart &part) {
      return part.vatCode == row.VATCode && part.salesAccount == row.SalesAcc;
    };
    auto part = std::ranges::find_if(parts, isLike);
    if (part == parts.end()) part = parts.insert(part, {row.VATCode, row.SalesAcc, {}});
    part->left += amount;
  };
  for (const std::string &payer : payers)
    for (auto &invoice : Walk(InvoiceVc::By::CustCode, Str<20>(payer)))
      for (const Row &row : invoice.rows())
        if (row.RowKind == SalesRow::downPayment)
          if (const m4val amount = paidDown(*invoice, row); !amount.isZero())
            add(row, IsCreditNote(*invoice) ? -amount : amount);

  // The documents of long ago may have been cleared away, and older deductions had a code of their own.
  m4val rest = left;
  for (DownPaymentPart &part : parts) {
    part.left = std::max(std::min(part.left, rest), m4val());
    rest -= part.left;
  }
  std::erase_if(parts, [](const DownPaymentPart &part) { return part.left.isZero(); });
  // What was converted from another currency may leave cents.
  if (rest > 0 && rest < m4val("0.1") && !parts.empty())
    parts.back().left += rest;
  else if (rest > 0)
    parts.push_back({.left = rest});
  return parts;
}

std::vector<DownPaymentPart> DownPaymentsLeft(const OrderVc &order) {
  const m4val left = order.DownPayInv - order.DownPayDed;
  if (left <= 0) return {};
  return DownPaymentParts(left, PayersOf(order), [&](const InvoiceVc &invoice, const Row &row) {
    return OrderPaidDownOn(invoice, row) == order.SerNr ? LikePricesOf(order, invoice, row.VATCode, row.Sum) : m4val();
  });
}

bool HasDownPaymentLeft(const InvoiceVc &invoice) {
  const auto project = Find<ProjectVc>(invoice.PRCode);
  return std::ranges::any_of(RowsOf(invoice), [&](const Row &row) {
    if (row.RowKind != SalesRow::downPayment) return false;
    return project ? !PrepaymentToDeduct(*project).isZero()
                   : HasDownPaymentLeft(*Find<OrderVc>(OrderPaidDownOn(invoice, row)));
  });
}

m4val DeductedFrom(const OrderVc &order, const InvoiceVc &invoice) {
  m4val sum;
  for (const Row &row : RowsOf(invoice))
    if (row.RowKind == SalesRow::downPayment && row.Sum.isNegative() && OrderPaidDownOn(invoice, row) == order.SerNr)
      sum -= LikePricesOf(order, invoice, row.VATCode, row.Sum);
  return sum;
}

bool IsDeductedAlready(const InvoiceVc &draft) {
  if (IsCreditNote(draft)) return false;
  return std::ranges::any_of(RowsOf(draft), [&](const Row &row) {
    if (!IsAskedInAdvance(row)) return false;
    const auto order = Find<OrderVc>(OrderPaidDownOn(draft, row));
    return !order->DownPayDed.isZero() &&
           order->DownPayInv - order->DownPayDed < LikePricesOf(*order, draft, row.VATCode, row.Sum);
  });
}

void KeepDownPayments(const OrderVc &stored, OrderVc &order) {
  Keep(stored, order, &OrderVc::DownPayInv, &OrderVc::DownPayDed);
  const bool isAlike = !order.InclVAT == !stored.InclVAT && IsSameCurrency(order.CurncyCode, stored.CurncyCode);
  if (isAlike || order.DownPayInv.isZero()) return;
  auto parts = DownPaymentsLeft(stored);
  if (parts.empty()) parts.push_back({.left = stored.DownPayInv - stored.DownPayDed});
  order.DownPayDed = LikePricesOf(order, stored, parts.front().vatCode, stored.DownPayDed);
  order.DownPayInv = order.DownPayDed;
  for (const DownPaymentPart &part : parts) order.DownPayInv += LikePricesOf(order, stored, part.vatCode, part.left);
}

Row DownPaymentRow(const InvoiceVc &invoice, std::int32_t order, const m4val &amount, const DownPaymentPart &like) {
  const auto &settings = Settings<DownPaymentBlock>();
  Row row;
  InitRegisterRow(row, SalesRow::downPayment);
  if (invoice.OrderNr == -1) row.OrdRow = order;
  row.Spec = settings.Text1.str() + " " + std::to_string(order);
  row.Sum = amount;
  row.SalesAcc =
      like.salesAccount.empty() ? GetItemSalesAccount(settings.ArtCode, invoice.SalesKind) : like.salesAccount;
  row.VATCode = like.vatCode.empty() ? VatCodeOfDownPayment(invoice, *Find<OrderVc>(order)) : like.vatCode;
  return row;
}

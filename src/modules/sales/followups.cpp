// Sales documents that are made from others: orders and invoices from quotations, invoices from orders.
#include "blocks/CostAccBlock.h"
#include "blocks/DownPaymentBlock.h"
#include "blocks/SalesAccBlock.h"
#include "definitions/needs.h"
#include "ledger/money/prices.h"
#include "ledger/money/terms.h"
#include "ledger/records/newrows.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/door.h"
#include "modules/sales/invoiceparts.h"
#include "modules/sales/orders.h"
#include "registers/BatchTextVc.h"
#include "values/Country.h"
#include "values/SalesKind.h"

#include <algorithm>

namespace {

InvoiceVc::Row InvoiceRow(int kind) {
  InvoiceVc::Row row;
  InitRegisterRow(row, kind);
  return row;
}

// ---- from quotations ------------------------------------------------------------------------------------------------

template <class T> bool TakeQuotation(T &document, const QTVc &quotation, const typename T::Row &empty) {
  TakeHeader(quotation, document);
  for (const QTVc::Row &offered : RowsOf(quotation)) {
    typename T::Row row = empty;
    TakeRow(offered, row);
    row.Recipe = RecipeOfSale(*Find<ItemVc>(row.ArtCode));
    AddRow(document, row);
  }
  SumTotals(document);
  return !RowsOf(document).empty();
}

bool FillOrderFromQuotation(OrderVc &order, const QTVc &quotation) {
  OrderVc::Row empty;
  empty.ShipQty = empty.ShipOKQty = empty.InvoicedQty = m4val::blank();
  if (GetCountryCode() == Country::iceland) order.OrdSelCode = quotation.SelCode;
  return TakeQuotation(order, quotation, empty);
}

bool FillInvoiceFromQuotation(InvoiceVc &invoice, const QTVc &quotation) {
  if (!TakeQuotation(invoice, quotation, InvoiceRow(SalesRow::item))) return false;
  ApplyPaymentTerms(invoice);
  return true;
}

// ---- down payments --------------------------------------------------------------------------------------------------

void AddDownPaymentRow(InvoiceVc &invoice, const m4val &amount) {
  AddRow(invoice, DownPaymentRow(invoice, invoice.OrderNr, amount));
}

Str<2> VatCodeOfDownPayment(const InvoiceVc &invoice) {
  return VatCodeIn(invoice, GetItemVatCode(Settings<DownPaymentBlock>().ArtCode, invoice.SalesKind));
}

// What a row of a down payment has to say so that the customer pays this much, VAT included.
m4val DownPaymentFor(const InvoiceVc &invoice, const m4val &toPay) {
  if (invoice.InclVAT || invoice.SalesKind != SalesKind::domestic) return toPay;
  return AmountLessVat(VatCodeOfDownPayment(invoice), toPay, true);
}

// In whole units, unless it is all.
m4val ApplyPercentage(const m4val &amount, const m4val &percent) {
  return percent == 100 ? amount : M4ValPercentOf(percent, amount, 0);
}

bool CreateDownPaymentInvoice(InvoiceVc &invoice, const OrderVc &order) {
  const auto &settings = Settings<DownPaymentBlock>();
  invoice.OrderNr = order.SerNr;
  TakeHeader(order, invoice);
  if (!settings.PayDeal.empty()) invoice.PayDeal = settings.PayDeal;
  ApplyPaymentTerms(invoice);
  const m4val withoutVat = order.InclVAT ? order.Total - order.VATSum : order.NetSum;
  AddDownPaymentRow(invoice, settings.ExclVAT
                                 ? ApplyPercentage(withoutVat, settings.Percent)
                                 : DownPaymentFor(invoice, ApplyPercentage(order.Total, settings.Percent)));
  SumTotals(invoice);
  return true;
}

// No more than the invoice comes to: the rest is left for the next one.
void DeductDownPayments(InvoiceVc &invoice, const OrderVc &order) {
  SumTotals(invoice);
  const bool withoutVat = Settings<DownPaymentBlock>().ExclVAT;
  const m4val most = withoutVat ? invoice.NetSum : DownPaymentFor(invoice, invoice.Total);
  const m4val deducted = std::min(order.DownPayInv - order.DownPayDed, most);
  if (deducted <= 0) return;
  AddDownPaymentRow(invoice, -deducted);
  // The total and the VAT are rounded, which may have gone the customer's way twice.
  m4val &deduction = RowsOf(invoice).back().Sum;
  for (SumTotals(invoice); !withoutVat && invoice.Total < 0 && deduction < 0; SumTotals(invoice))
    deduction += m4val("0.01");
}

// ---- what an order has delivered --------------------------------------------------------------------------------------

// Those of the item's batch, else those that the batch has for any item.
void AddBatchTextRows(InvoiceVc &invoice, const InvoiceVc::Row &sold) {
  auto texts = Find<BatchTextVc>(sold.ArtCode, sold.SerialNr);
  if (!texts) texts = Find<BatchTextVc>(Str<20>(), sold.SerialNr);
  for (const BatchTextVc::Row &text : texts.rows()) {
    InvoiceVc::Row row = InvoiceRow(SalesRow::item);
    row.Spec = text.Spec;
    AddRow(invoice, row);
  }
}

void AddDeliveredRow(InvoiceVc &invoice, const OrderVc::Row &ordered, int place) {
  InvoiceVc::Row row = InvoiceRow(SalesRow::item);
  TakeRow(ordered, row);
  row.OrdRow = place;
  if (const m4val left = LeftToInvoice(ordered); left > 0 || !ordered.Quant.isBlank()) row.Quant = left;
  SetSum(row);
  if (Settings<CostAccBlock>().RowCostFromItem)
    if (const auto item = Find<ItemVc>(row.ArtCode)) row.RowCost = FullCostOf(*item);
  SetMargin(invoice, row);
  AddRow(invoice, row);
  if (!row.SerialNr.empty()) AddBatchTextRows(invoice, row);
}

} // namespace

InvoiceVc::Row DownPaymentRow(const InvoiceVc &invoice, std::int32_t order, const m4val &amount) {
  const auto &settings = Settings<DownPaymentBlock>();
  InvoiceVc::Row row = InvoiceRow(SalesRow::downPayment);
  if (invoice.OrderNr == -1) row.OrdRow = order;
  row.Spec = settings.Text1.str() + " " + std::to_string(order);
  row.Sum = amount;
  row.SalesAcc = GetItemSalesAccount(settings.ArtCode, invoice.SalesKind);
  row.VATCode = VatCodeOfDownPayment(invoice);
  return row;
}

// Rows without a sum, such as texts, go on every invoice; they alone make none.
bool CreateInvoiceFromOrder(InvoiceVc &invoice, const OrderVc &order) {
  const auto rows = RowsOf(order);
  if (std::ranges::none_of(rows, [](const OrderVc::Row &row) { return LeftToInvoice(row) > 0; })) return false;
  invoice.OrderNr = order.SerNr;
  invoice.UpdStock = Settings<SalesAccBlock>().UpdStockOrder;
  TakeHeader(order, invoice);
  TakePayer(invoice, order.InvCustCode);
  ApplyPaymentTerms(invoice);
  for (int place = 0; place < std::ssize(rows); place++)
    if (LeftToInvoice(rows[place]) > 0 || rows[place].Sum.isZero()) AddDeliveredRow(invoice, rows[place], place);
  DeductDownPayments(invoice, order);
  TakeFreight(invoice);
  SumTotals(invoice);
  return true;
}

std::span<const RecordWork> SalesFollowUps() {
  static const RecordWork works[] = {
      {CreateFrom::orderFromQuotation, FillOrderFromQuotation},
      {CreateFrom::invoiceFromQuotation, FillInvoiceFromQuotation},
      {CreateFrom::invoiceFromOrder, CreateInvoiceFromOrder, &InvoiceVc::OrderNr},
      {CreateFrom::prepaymentFromOrder, CreateDownPaymentInvoice, &InvoiceVc::OrderNr},
  };
  return works;
}

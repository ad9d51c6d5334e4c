// Prints whole documents in journals, with head, rows and sums. Invoices, quotations, orders, contracts and purchase
// orders have the same layout.
//
//   PrintHeadings(report, {.secondDate = ValidUntil});
//   for (...) PrintWhole(report, quotation);
#pragma once

#include "ledger/money/totals.h"
#include "output/report.h"
#include "texts/Documents.h"

constexpr int documentSumColumn = 450; // position on the page at which sums end; the page is 480 units wide

// Holds string_views into the document; must not outlive it.
struct DocumentHead {
  std::int32_t number;
  Link link = {};
  int kind = 0, mark = 0; // IDs of translated texts, such as "Credit note" (kind) and "Not approved" (mark)
  tLongDate date, secondDate = {};
  std::string_view reference = {};
  std::int32_t order = -1;
  std::string_view partner, name, ourContact = {}, theirContact = {};
  std::array<std::string_view, 3> address;
  std::string_view deliveredTo = {};
};
// Headings of the fields that only some kinds of documents have. They are IDs of translated texts, or 0 if the document
// does not have the field.
struct HeadHeadings {
  int kind = 0, secondDate = 0, reference = 0, order = 0;
};

struct DocumentRow {
  std::string_view item, text;
  m4val quantity, price, discount, sum;
  std::string_view vatCode;
};

struct DocumentSums {
  int note = 0; // ID of a translated text
  m4val quantity = m4val::blank(), net, vat, total;
  std::string_view currency;
};

void PrintHeadHeadings(Report &report, const HeadHeadings &headings);
void PrintHeadings(Report &report, const HeadHeadings &headings); // also the row headings and a line across the page
void PrintHead(Report &report, const DocumentHead &head);
void PrintRow(Report &report, const DocumentRow &row);
void PrintSums(Report &report, const DocumentSums &sums); // and draws a line below them, across the page

// ---- heads, rows and sums of records --------------------------------------------------------------------------------

template <class T> DocumentHead HeadOf(const T &sale, const tLongDate &date) {
  return {.number = sale.SerNr,
          .date = date,
          .partner = sale.CustCode,
          .name = sale.Addr0,
          .ourContact = sale.OurContact,
          .theirContact = sale.CustContact,
          .address = {sale.Addr1, sale.Addr2, sale.Addr3}};
}
DocumentHead HeadOf(const Record<QTVc> &quotation);
DocumentHead HeadOf(const Record<OrderVc> &order);
DocumentHead HeadOf(const Record<POVc> &order);

template <class Row> DocumentRow RowOf(const Row &row) {
  return {row.ArtCode, row.Spec, row.Quant, row.Price, row.vRebate, row.Sum, row.VATCode};
}
inline DocumentRow RowOf(const POVc::Row &row) {
  return {row.ItemCode, row.Comment, row.Qty, row.Price, row.DiscPrc, row.Sum, row.VATCode};
}

// The value of a quotation, order or purchase order without VAT, in the document's currency.
template <class T> m4val ValueWithoutVat(const T &order) {
  if constexpr (requires { order.InclVAT; })
    if (order.InclVAT) return order.Total - order.VATSum;
  return order.NetSum;
}

template <class T> void PrintWhole(Report &report, const Record<T> &order) {
  PrintHead(report, HeadOf(order));
  for (const auto &row : order.rows())
    if (row.RowKind == SalesRow::item) PrintRow(report, RowOf(row));
  DocumentSums sums = {
      .net = ValueWithoutVat(*order), .vat = order->VATSum, .total = order->Total, .currency = order->CurncyCode};
  if constexpr (requires { order->InclVAT; })
    if (order->InclVAT) sums.note = texts::Documents::PricesIncludeVAT;
  PrintSums(report, sums);
}

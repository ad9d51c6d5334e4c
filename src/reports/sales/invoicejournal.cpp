// Report 1: the invoices of the period, a line for each or all of it, with totals by currency.
#include "ledger/books/objects.h"
#include "ledger/money/totals.h"
#include "modules/sales/statistics.h"
#include "registers/CustVc.h"
#include "registers/ObjectVc.h"
#include "reports/codetotals.h"
#include "reports/sales/door.h"
#include "reports/sales/invoices.h"
#include "texts/Deliveries.h"
#include "texts/Documents.h"
#include "texts/InvoiceJournal.h"
#include "texts/ReportWords.h"
#include "values/SalesKind.h"

#include <algorithm>

using namespace texts::InvoiceJournal;

namespace {

enum Variant { overview, detailed, withoutVAT, missingTransactions };
constexpr int amountColumn = 450;

bool IsKindAsked(int kind, const RcVc &spec) {
  switch (kind) {
  case InvoiceKind::cash: return spec.Opt5;
  case InvoiceKind::credit: return spec.Opt6;
  case InvoiceKind::interest: return spec.Opt7;
  default: return spec.Opt4;
  }
}

bool HasAskedObjects(const InvoiceVc &invoice, const RcVc &spec) {
  const std::string_view objects = spec.SelText4, type = spec.SelText6;
  if (!objects.empty() || type.empty()) return MatchObjectList(objects, invoice.Objects);
  return std::ranges::any_of(ObjectsIn(invoice.Objects),
                             [&](const auto &object) { return Find<ObjectVc>(object)->OTCode == type; });
}

bool IsListed(const InvoiceVc &invoice, const RcVc &spec) {
  const std::string_view customer = spec.SelText2, category = spec.SelText3, orderClass = spec.SelCode1;
  if (!category.empty())
    if (const auto found = Find<CustVc>(invoice.CustCode); found && found->CustCat != category) return false;
  return DateInRange(invoice.TransDate, spec.sStartDate, spec.sEndDate) && IsApprovalAsked(invoice.OKFlag, spec) &&
         IsKindAsked(invoice.InvType, spec) && IsAsked(invoice.CustCode, customer) &&
         IsAsked(invoice.OrdSelCode, orderClass) && HasAskedObjects(invoice, spec);
}

void PrintHeadings(Report &report, int variant) {
  if (variant == detailed) {
    auto above = report.line();
    above.label(0, No).label(50, Type).label(130, Date).label(200, DueDate);
    above.label(260, Reference).label(370, texts::Deliveries::Order);
    auto line = report.line();
    line.label(20, Item).labelRight(124, Quantity).label(130, Text);
    line.labelRight(350, Price).labelRight(380, Discount).labelRight(amountColumn, Sum);
  } else {
    report.line().label(0, No).label(60, Date).label(120, Customer).label(300, Type).labelRight(amountColumn, Total);
  }
  report.rule();
}

void PrintLine(Report &report, const InvoiceVc &invoice, const m4val &amount) {
  constexpr int kinds[] = {Invoice, Cash, Credit, Interest};
  const int kind = invoice.InvType >= 1 && invoice.InvType <= std::ssize(kinds) ? kinds[invoice.InvType - 1] : 0;
  auto line = report.line();
  line.at(0, invoice.SerNr).at(60, invoice.InvDate).between(120, 295, invoice.Addr0).label(300, kind);
  line.right(amountColumn, amount).right(1, invoice.CurncyCode);
}

// ---- all of an invoice ----

void PrintHead(Report &report, const InvoiceVc &invoice) {
  auto line = report.line();
  line.at(0, invoice.SerNr).label(50, InvoiceKindText(invoice.InvType));
  line.at(130, invoice.InvDate).at(200, invoice.PayDate).at(260, invoice.RefStr).at(370, invoice.OrderNr);
  if (!invoice.OKFlag) line.labelRight(1, texts::ReportWords::NotApproved);
  report.line().at(50, invoice.CustCode).at(200, invoice.Addr0);
  if (!invoice.OurContact.empty() || !invoice.CustContact.empty())
    report.line().at(50, invoice.OurContact).at(200, invoice.CustContact);
  for (const auto *address : {&invoice.Addr1, &invoice.Addr2, &invoice.Addr3})
    if (!address->empty()) report.line().at(200, *address);
  if (!invoice.ShipAddr0.empty()) report.line().right(amountColumn, invoice.ShipAddr0);
}

void PrintItemRow(Report &report, const InvoiceVc::Row &row) {
  auto line = report.line();
  line.at(20, row.ArtCode).right(124, {row.Quant, ftDec3}).between(130, 300, row.Spec);
  line.right(350, {row.Price, ftDec23}).right(380, {row.vRebate, ftDec1});
  line.right(amountColumn, row.Sum).right(1, row.VATCode);
}

void PrintWhole(Report &report, const InvoiceVc &invoice) {
  report.keepTogether(6);
  PrintHead(report, invoice);
  m4val quantity = m4val::blank();
  for (const InvoiceVc::Row &row : RowsOf(invoice)) {
    if (row.RowKind == SalesRow::item || row.RowKind == SalesRow::amount) {
      PrintItemRow(report, row);
      quantity += row.Quant;
    } else if (row.RowKind == SalesRow::credited) {
      PrintCreditedRow(report, row);
    } else if (row.RowKind == SalesRow::downPayment) {
      auto line = report.line();
      line.label(20, texts::ReportWords::Prepayment)
          .at(130, row.Spec)
          .right(amountColumn, row.Sum)
          .right(1, row.VATCode);
    }
  }
  if (!invoice.FrPrice.isZero()) PrintItemRow(report, FreightRow(invoice));
  if (!invoice.RoundOff.isZero()) report.line().label(130, Rounding).right(amountColumn, invoice.RoundOff);

  report.rule(380, amountColumn);
  auto line = report.line();
  line.label(20, invoice.SalesKind == SalesKind::domestic ? 0 : texts::Documents::NotAnOrdinarySale);
  line.right(124, {quantity, ftDec3}).label(205, Net).right(280, NetSales(invoice));
  line.label(295, VAT).right(370, invoice.VATSum).right(amountColumn, invoice.Total).right(1, invoice.CurncyCode);
  report.rule();
}

} // namespace

void InvoiceJournal(const RcVc &spec) {
  const int variant = spec.RepVariant;

  Report report(Title);
  PrintHeadings(report, variant);
  CodeTotals totals;
  const auto print = [&](const InvoiceVc &invoice) {
    if (!IsListed(invoice, spec)) return;
    const m4val amount = Signed(variant == withoutVAT ? NetSales(invoice) : invoice.Total, invoice);
    totals.add(invoice.CurncyCode, {amount});
    if (variant == detailed) return PrintWhole(report, invoice);
    PrintLine(report, invoice, amount);
    if (variant == missingTransactions && !Exists<TransactionVc>(SourceType::invoice, invoice.SerNr))
      report.line().label(100, NoTransaction);
  };
  if (spec.SelText1.empty())
    for (auto &invoice : Walk(InvoiceVc::By::TransDate).within(spec.sStartDate, spec.sEndDate).breakable())
      print(*invoice);
  else
    for (auto &invoice : Walk<InvoiceVc>().within(ParseIntRange(spec.SelText1)).breakable()) print(*invoice);

  if (variant != detailed) report.rule();
  totals.print(report, 300, {amountColumn}, true);
}

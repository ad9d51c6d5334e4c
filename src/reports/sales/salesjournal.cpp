// Report 57: the sales and the margin of each invoice, in home currency, of all items or of some.
#include "ledger/books/objects.h"
#include "ledger/money/amounts.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "modules/sales/statistics.h"
#include "reports/sales/door.h"
#include "reports/sales/invoices.h"
#include "texts/InvoiceJournal.h"
#include "texts/ReportWords.h"
#include "texts/SalesJournal.h"

using namespace texts::SalesJournal;
namespace words = texts::InvoiceJournal;

namespace {

struct Figures {
  m4val sales = m4val::blank(), margin = m4val::blank();

  void operator+=(const Figures &more) { sales += more.sales, margin += more.margin; }
};

void PrintFigures(ReportLine &line, const Figures &figures) { line.right(380, figures.sales).right(1, figures.margin); }

bool IsForSomeItems(const RcVc &spec) { return !spec.SelCode1.empty() || !spec.SelCode2.empty(); }

// Those with amounts, the freight among them, or those of the items that were asked for.
std::vector<InvoiceVc::Row> AskedRows(const InvoiceVc &invoice, const RcVc &spec) {
  const std::string_view item = spec.SelCode1, group = spec.SelCode2;
  std::vector<InvoiceVc::Row> rows(RowsOf(invoice).begin(), RowsOf(invoice).end());
  if (!invoice.FrPrice.isZero()) rows.push_back(FreightRow(invoice));
  std::erase_if(rows, [&](const InvoiceVc::Row &row) {
    if (row.RowKind != SalesRow::item) return IsForSomeItems(spec) || !HasAmount(row);
    return !IsAsked(row.ArtCode, item) || (!group.empty() && Find<ItemVc>(row.ArtCode)->Group != group);
  });
  return rows;
}

Figures FiguresOf(const InvoiceVc::Row &row, const InvoiceVc &invoice) {
  const m4val sales = AmountLessVat(row.VATCode, MultiplyByRate(row.Sum, invoice.ExchRate), invoice.InclVAT);
  return {Signed(sales, invoice), row.RowKind == SalesRow::item ? Signed(row.Margin, invoice) : m4val::blank()};
}

void PrintInDetail(Report &report, const InvoiceVc &invoice, std::span<const InvoiceVc::Row> rows,
                   const Figures &sums) {
  report.keepTogether(3);
  auto head = report.line();
  head.at(0, invoice.SerNr).label(50, InvoiceKindText(invoice.InvType)).at(130, invoice.InvDate);
  if (!invoice.OKFlag) head.labelRight(1, texts::ReportWords::NotApproved);
  for (const InvoiceVc::Row &row : RowsOf(invoice))
    if (row.RowKind == SalesRow::credited) PrintCreditedRow(report, row);
  for (const InvoiceVc::Row &row : rows)
    PrintFigures(report.line().at(20, row.ArtCode).right(124, {row.Quant, ftDec3}).between(130, 320, row.Spec),
                 FiguresOf(row, invoice));
  report.rule(320, 1);
  PrintFigures(report.line().at(130, invoice.Objects), sums);
  report.rule();
}

} // namespace

void SalesJournal(const RcVc &spec) {
  const bool detailed = spec.RepVariant == 1;
  const IntRange numbers = ParseIntRange(spec.SelText1);
  const std::string_view customer = spec.SelText2, objects = spec.SelText4, salesperson = spec.SelText5;

  Report report(Title);
  auto head = report.line();
  head.label(0, words::No).label(detailed ? 130 : 60, words::Date);
  if (!detailed) head.label(140, words::Customer);
  head.labelRight(380, Sales).labelRight(1, Margin);
  report.rule();

  Figures total;
  for (auto &invoice : Walk(InvoiceVc::By::InvDate).within(spec.sStartDate, spec.sEndDate).breakable()) {
    if (!NumberInRange(invoice->SerNr, numbers) || !IsApprovalAsked(invoice->OKFlag, spec)) continue;
    if (!IsAsked(invoice->CustCode, customer) || !IsAsked(invoice->SalesMan, salesperson)) continue;
    if (!MatchObjectList(objects, invoice->Objects)) continue;
    const auto rows = AskedRows(*invoice, spec);
    if (rows.empty() && IsForSomeItems(spec)) continue;

    Figures sums;
    for (const InvoiceVc::Row &row : rows) sums += FiguresOf(row, *invoice);
    if (!IsForSomeItems(spec)) sums.sales = Signed(MultiplyByRate(NetSales(*invoice), invoice->ExchRate), *invoice);
    total += sums;
    if (detailed)
      PrintInDetail(report, *invoice, rows, sums);
    else
      PrintFigures(report.line().at(0, invoice->SerNr).at(60, invoice->InvDate).at(140, invoice->Addr0), sums);
  }
  if (!detailed) report.rule();
  PrintFigures(report.line().label(0, Total), total);
}

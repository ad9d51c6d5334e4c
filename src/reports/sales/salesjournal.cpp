// Report 57: the sales and the margin of each invoice, in home currency, of all items or of some.
#include "texts/SalesJournal.h"
#include "ledger/books/objects.h"
#include "ledger/money/amounts.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "modules/sales/statistics.h"
#include "reports/links.h"
#include "reports/sales/door.h"
#include "reports/sales/invoices.h"
#include "reports/table.h"
#include "reports/walks.h"
#include "texts/InvoiceJournal.h"
#include "texts/ReportWords.h"

using namespace texts::SalesJournal;
namespace words = texts::InvoiceJournal;

namespace {

struct Figures {
  m4val sales = m4val::blank(), margin = m4val::blank();

  void operator+=(const Figures &more) { sales += more.sales, margin += more.margin; }
};

bool IsForSomeItems(const RcVc &spec) { return !spec.SelCode1.empty() || !spec.SelCode2.empty(); }

// Those with amounts, the freight among them, or those of the items that were asked for.
std::vector<InvoiceVc::Row> AskedRows(const InvoiceVc &invoice, const RcVc &spec) {
  const std::string_view item = spec.SelCode1, group = spec.SelCode2;
  std::vector<InvoiceVc::Row> rows(RowsOf(invoice).begin(), RowsOf(invoice).end());
  if (!invoice.FrPrice.isZero()) rows.push_back(FreightRow(invoice));
  std::erase_if(rows, [&](const InvoiceVc::Row &row) {
    if (row.RowKind != SalesRow::item) return IsForSomeItems(spec) || !HasAmount(row);
    return !IsAsked(row.ArtCode, item) || (!group.empty() && !IsAsked(Find<ItemVc>(row.ArtCode)->Group, group));
  });
  return rows;
}

Figures FiguresOf(const InvoiceVc::Row &row, const InvoiceVc &invoice) {
  const m4val sales = AmountLessVat(row.VATCode, MultiplyByRate(row.Sum, invoice.ExchRate), invoice.InclVAT);
  return {Signed(sales, invoice), row.RowKind == SalesRow::item ? Signed(row.Margin, invoice) : m4val::blank()};
}

void PrintInDetail(Report &report, const InvoiceVc &invoice, std::span<const InvoiceVc::Row> rows,
                   const Figures &sums) {
  report.keepTogether(2 + Table::roomForLine);
  auto head = report.line();
  head.at(0, invoice.SerNr, LinkOf(invoice)).label(50, InvoiceKindText(invoice.InvType)).at(130, invoice.InvDate);
  if (!invoice.OKFlag) head.labelRight(1, texts::ReportWords::NotApproved);
  for (const InvoiceVc::Row &row : RowsOf(invoice))
    if (row.RowKind == SalesRow::credited) PrintCreditedRow(report, row);
  Table table(report, {col::Text(0, 20), col::Figure(0, 124, ftDec3), col::Name(0, 130, 320), col::Sum(0, 380),
                       col::Sum(0, 480)});
  for (const InvoiceVc::Row &row : rows) {
    const auto [sales, margin] = FiguresOf(row, invoice);
    table.line({{row.ArtCode, links::item}, row.Quant, row.Spec, sales, margin});
  }
  report.rule(320, 480);
  report.line().at(130, invoice.Objects).right(380, sums.sales).right(480, sums.margin);
  report.line(10);
}

} // namespace

void SalesJournal(const RcVc &spec) {
  const bool detailed = spec.RepVariant == 1;
  const std::string_view customer = spec.SelText2, objects = spec.SelText4, salesperson = spec.SelText5;

  Report report(Title);
  Table table(report,
              {col::Text(words::No, 0), col::Text(words::Date, detailed ? 130 : 60),
               col::Name(words::Customer, 140, 320).only(!detailed), col::Sum(Sales, 380), col::Sum(Margin, 480)});
  table.headings();
  ForDocumentsByDate(spec, InvoiceVc::By::InvDate, [&](Record<InvoiceVc> &invoice) {
    if (!IsApprovalAsked(invoice->OKFlag, spec) || !IsAsked(invoice->CustCode, customer)) return;
    if (!IsAsked(invoice->SalesMan, salesperson) || !MatchObjectList(objects, invoice->Objects)) return;
    const auto rows = AskedRows(*invoice, spec);
    if (rows.empty() && IsForSomeItems(spec)) return;

    Figures sums;
    for (const InvoiceVc::Row &row : rows) sums += FiguresOf(row, *invoice);
    if (!IsForSomeItems(spec)) sums.sales = Signed(MultiplyByRate(NetSales(*invoice), invoice->ExchRate), *invoice);
    if (!detailed)
      return table.line({{invoice->SerNr, LinkOf(invoice)}, invoice->InvDate, invoice->Addr0, sums.sales, sums.margin});
    PrintInDetail(report, *invoice, rows, sums);
    table.count({{}, {}, {}, sums.sales, sums.margin});
  });
  table.total(Total);
}

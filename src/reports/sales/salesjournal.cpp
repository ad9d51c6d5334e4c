// Report 57: the sales and the margin of each invoice in home currency, of all items or only of selected ones.
#include "texts/SalesJournal.h"
#include "ledger/books/objects.h"
#include "ledger/money/amounts.h"
#include "ledger/money/totals.h"
#include "modules/sales/documentdata.h"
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

// One selection is enough, by item or by group. The answer decides how rows are gathered, whether
// an invoice can be skipped, and where its sales come from.
bool IsForSomeItems(const RcVc &spec) { return !spec.SelCode1.empty() || !spec.SelCode2.empty(); }

Sold SoldBy(const InvoiceVc::Row &row, const InvoiceVc &invoice) {
  // A blank sum is passed on as blank, not as zero.
  const m4val sales = row.Sum.isBlank() ? row.Sum : NetOf(invoice, row); // rows with only a text have no amount
  // Only rows of the kind `item` have a margin here. Any other row, such as one that stands for an
  // order, leaves it blank.
  return {
      row.ArtCode, row.Spec.view(), {row.Quant, sales, row.RowKind == SalesRow::item ? row.Margin : m4val::blank()}};
}

// Returns what the invoice has sold of the items that the user selected, or everything if he selected none.
std::vector<Sold> AskedOf(const InvoiceVc &invoice, const RcVc &spec) {
  std::vector<Sold> asked;
  if (IsForSomeItems(spec)) {
    // A row of the invoice can be the total of an order. Instead of this row, SoldOn() returns the items of the order.
    asked = SoldOn(invoice);
    // The freight is added before the selection is applied, so it stays only if its own item is
    // asked for.
    if (!invoice.FrPrice.isZero()) asked.push_back(SoldBy(FreightRow(invoice), invoice));
    // An item must pass both selections. The group is not part of the sold row and is looked up in
    // the item register.
    std::erase_if(asked, [&](const Sold &sold) {
      return !IsAsked(sold.item, spec.SelCode1) || !IsAsked(Find<ItemVc>(sold.item)->Group, spec.SelCode2);
    });
  } else {
    for (const InvoiceVc::Row &row : RowsOf(invoice))
      if (HasAmount(row)) asked.push_back(SoldBy(row, invoice));
    if (!invoice.FrPrice.isZero()) asked.push_back(SoldBy(FreightRow(invoice), invoice));
  }
  // The sign is applied once, here at the end, so that both ways of gathering get it and neither
  // may apply it earlier. Quantities are left as they are.
  for (auto &[item, text, figures] : asked)
    figures.sales = Signed(figures.sales, invoice), figures.margin = Signed(figures.margin, invoice);
  return asked;
}

// `sums` is handed in rather than added up here, because the sales of a whole invoice are not
// taken from the rows in `asked`.
void PrintInDetail(Report &report, const InvoiceVc &invoice, std::span<const Sold> asked, const ItemFigures &sums) {
  report.keepTogether(2 + Table::roomForLine);
  auto head = report.line();
  head.at(0, invoice.SerNr, LinkOf(invoice)).label(50, InvoiceKindText(invoice.InvType)).at(130, invoice.InvDate);
  if (!invoice.OKFlag) head.labelRight(1, texts::ReportWords::NotApproved);
  // Credited rows are printed below the head from the invoice itself and do not depend on the
  // selected items.
  for (const InvoiceVc::Row &row : RowsOf(invoice))
    if (row.RowKind == SalesRow::credited) PrintCreditedRow(report, row);
  // A table of its own for each invoice, without headings. Its last two columns stand at 380 and
  // 480, as in the table of the report, so that the amounts line up under those headings.
  Table table(report, {col::Text(0, 20), col::Figure(0, 124, ftDec3), col::Name(0, 130, 320), col::Sum(0, 380),
                       col::Sum(0, 480)});
  for (const auto &[item, text, figures] : asked)
    table.line({{item, links::item}, figures.quantity, text, figures.sales, figures.margin});
  report.rule(320, 480);
  report.line().at(130, invoice.Objects).right(380, sums.sales).right(480, sums.margin);
  report.line(10);
}

} // namespace

void SalesJournal(const RcVc &spec) {
  const bool detailed = spec.RepVariant == 1;
  const std::string_view customer = spec.SelText2, objects = spec.SelText4, salesperson = spec.SelText5;

  Report report(Title);
  // In detail the customer's column is switched off, and the date moves to 130, where
  // PrintInDetail() prints it.
  Table table(report,
              {col::Text(words::No, 0), col::Text(words::Date, detailed ? 130 : 60),
               col::Name(words::Customer, 140, 320).only(!detailed), col::Sum(Sales, 380), col::Sum(Margin, 480)});
  table.headings();
  ForDocumentsByDate(spec, InvoiceVc::By::InvDate, [&](Record<InvoiceVc> &invoice) {
    if (!IsApprovalAsked(invoice->OKFlag, spec) || !IsAsked(invoice->CustCode, customer)) return;
    if (!IsAsked(invoice->SalesMan, salesperson) || !MatchObjectList(objects, invoice->Objects)) return;
    const auto asked = AskedOf(*invoice, spec);
    // With a selection, an invoice that sold none of the items is left out. Without one, it is
    // listed even if it has no rows with an amount.
    if (asked.empty() && IsForSomeItems(spec)) return;

    // The sums begin as blank, so that an invoice without any figures does not show a zero margin.
    ItemFigures sums = {.sales = m4val::blank(), .margin = m4val::blank()};
    for (const Sold &sold : asked) sums += sold.figures;
    // For a whole invoice the sales come from its net total, converted at its own rate, and
    // replace the sum of the rows. The margin is still the sum of the rows.
    if (!IsForSomeItems(spec)) sums.sales = Signed(MultiplyByRate(NetSales(*invoice), invoice->ExchRate), *invoice);
    if (!detailed)
      return table.line({{invoice->SerNr, LinkOf(invoice)}, invoice->InvDate, invoice->Addr0, sums.sales, sums.margin});
    PrintInDetail(report, *invoice, asked, sums);
    // PrintInDetail() has printed the amounts already, so here they only enter the total. The
    // cells follow the columns of `table`, including the hidden one for the customer.
    table.count({{}, {}, {}, sums.sales, sums.margin});
  });
  table.total(Total);
}

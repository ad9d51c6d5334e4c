// Exports customer invoices. They are either complete, so that another company can import them, or a list with a line
// for each invoice or invoice row. Amounts are in the currency of the invoice. In a list, the sums of credit notes are
// negative.
#include "modules/sales/invoices.h"
#include "blocks/FormatsBlock.h"
#include "exchange/backup/sections.h"
#include "exchange/lists/dispatch.h"
#include "exchange/lists/door.h"
#include "exchange/text/fieldlines.h"
#include "exchange/text/form.h"
#include "ledger/books/objects.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "ledger/stock/recipes.h"
#include "modules/sales/deliveryaddresses.h"
#include "modules/sales/statistics.h"
#include "registers/OpenInvVc.h"
#include "reports/walks.h"

namespace {

// Writes invoices as a section. The first lines of the file are written only with the first invoice: without invoices,
// the file stays empty.
class InvoiceSection {
public:
  void write(const InvoiceVc &invoice) {
    if (!file_) {
      file_.emplace().settings(FormatsBlock::number);
      WriteSectionName(SectionName(InvoiceVc::number));
    }
    form_.write(&invoice);
    RepLineFeedOne();
  }

private:
  std::optional<SectionFile> file_;
  const TextForm form_{InvoiceVc::number};
};

void WriteSummary(const InvoiceVc &invoice) {
  WriteLine({invoice.SerNr, invoice.InvDate, invoice.CustCode, invoice.Addr0, Signed(NetSales(invoice), invoice),
             Signed(ChargedVat(invoice), invoice), Signed(invoice.Total, invoice), invoice.Objects});
}

// ---- rows -------------------------------------------------------------------------------------------------------------

void WriteSale(const InvoiceVc &invoice, const InvoiceVc::Row &row) {
  WriteLine({invoice.SerNr,
             invoice.InvDate,
             invoice.CustCode,
             invoice.Addr0,
             invoice.InvType,
             row.ArtCode,
             Signed(row.Quant, invoice),
             row.SerialNr,
             row.Price,
             Signed(row.Sum, invoice),
             {row.vRebate, ftDec1},
             row.Spec,
             invoice.SalesMan,
             row.RowCost,
             row.SalesAcc,
             row.Objects,
             row.VATCode,
             invoice.CurncyCode,
             {invoice.ExchRate, ftDec4}});
}

void WriteWithAddress(const InvoiceVc &invoice, const InvoiceVc::Row &row) {
  if (HasDeliveryAddress(invoice))
    WriteFields({invoice.ShipAddr0, invoice.ShipAddr1, invoice.ShipAddr2, invoice.ShipAddr3});
  else
    WriteFields({invoice.Addr0, invoice.Addr1, invoice.Addr2, invoice.Addr3});
  WriteLine({invoice.SerNr,
             invoice.InvDate,
             invoice.CustCode,
             invoice.Addr0,
             invoice.SalesMan,
             {Signed(row.Quant, invoice), ftDec3},
             row.ArtCode,
             row.Spec,
             DispatchText(*Find<ItemVc>(row.ArtCode)).value_or("")});
}

// An item with a recipe is written as its components, each on a line. Only the first line has the sum of the invoice
// row, so that it is not added up several times.
void WriteRows(const InvoiceVc &invoice, const RcVc &spec) {
  const auto write = spec.RepVariant == 1 ? WriteWithAddress : WriteSale;
  for (InvoiceVc::Row row : RowsOf(invoice)) {
    if (row.RowKind == SalesRow::credited || row.RowKind == SalesRow::amount) continue;
    if (!spec.SelText5.empty() && !IsAsked(Find<ItemVc>(row.ArtCode)->Group, spec.SelText5)) continue;
    const std::vector<Component> components = ComponentsOf(row.ArtCode, row.Recipe, row.Quant);
    if (components.empty()) write(invoice, row);
    for (const Component &component : components) {
      row.ArtCode = component.item;
      row.Spec = component.text;
      row.Quant = component.quantity;
      write(invoice, row);
      row.Sum = m4val::blank();
    }
  }
}

bool IsKindAsked(const InvoiceVc &invoice, const RcVc &spec) {
  switch (invoice.InvType) {
  case InvoiceKind::cash: return spec.Opt5;
  case InvoiceKind::credit: return spec.Opt6;
  case InvoiceKind::interest: return spec.Opt7;
  default: return spec.Opt4;
  }
}

} // namespace

void ExportInvoices(const RcVc &spec) {
  const bool asLines = spec.RepVariant == 1;
  InvoiceSection section;
  ForDocuments(spec, InvoiceVc::By::TransDate, [&](Record<InvoiceVc> &invoice) {
    if (!IsInRange(invoice->CustCode, spec.SelText2) || !MatchObjectList(spec.SelText4, invoice->Objects)) return;
    asLines ? WriteSummary(*invoice) : section.write(*invoice);
    ShowExported(invoice->SerNr);
  });
}

void ExportOpenInvoices(const RcVc &) {
  InvoiceSection section;
  for (auto &open : Walk<OpenInvVc>().breakable()) {
    if (const auto invoice = Find<InvoiceVc>(open->InvNr)) section.write(*invoice);
    ShowExported(open->InvNr);
  }
}

void ExportSelectedInvoices(const RcVc &spec) {
  const bool oneLineEach = spec.Opt10 == 1;
  ForDocuments(spec, InvoiceVc::By::InvDate, [&](Record<InvoiceVc> &invoice) {
    if (!IsInRange(invoice->CustCode, spec.SelText2)) return;
    if (!IsApprovalAsked(invoice->OKFlag, spec) || !IsKindAsked(*invoice, spec)) return;
    oneLineEach ? WriteSummary(*invoice) : WriteRows(*invoice, spec);
    ShowExported(invoice->SerNr);
  });
}

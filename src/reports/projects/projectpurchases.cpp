// Report 114: the rows of purchase invoices and expenses that belong to a project, by date, in home currency and
// without VAT.
#include "texts/ProjectPurchases.h"
#include "modules/projects/work.h"
#include "registers/ExpenseVc.h"
#include "registers/PurchInvVc.h"
#include "reports/asked.h"
#include "reports/projects/door.h"
#include "reports/table.h"

using namespace texts::ProjectPurchases;

// Tests that need just the work row come first. The invoice or expense behind it is looked up only
// for rows that have passed them.
void ProjectPurchases(const RcVc &spec) {
  const std::string_view suppliers = spec.SelText1, project = spec.SelText2, item = spec.SelText3;
  const bool notInvoiced = spec.Opt2, invoiced = spec.Opt3, purchases = spec.Opt4, expenses = spec.Opt5;

  Report report(Title);
  Table table(report, {col::Text(Document, 0), col::Text(Project, 55), col::Text(Item, 120),
                       col::Figure(Quantity, 230, ftDec3), col::Name(Text, 240, 410), col::Sum(Amount, 480)});
  table.headings();
  for (auto &work : Walk(ProjTransVc::By::TransDate).within(spec.sStartDate, spec.sEndDate).breakable()) {
    if (!IsAsked(work->PRCode, project) || !IsAsked(work->ArtCode, item)) continue;
    // Invoiced rows need `Opt3` and the others `Opt2`, so with both switched off nothing is
    // printed.
    if (!(IsInvoiced(*work) ? invoiced : notInvoiced)) continue;
    Link document;
    // The source decides which option counts. Work from other sources, or from a source whose
    // option is off, ends in the `continue` of the last branch.
    if (work->SourceKind == WorkSource::purchaseInvoice && purchases) {
      const auto invoice = Find<PurchInvVc>(work->SourceNr);
      // The supplier is known from the invoice, so this selection has to wait until the invoice is
      // found.
      if (!IsInRange(invoice->VECode, suppliers)) continue;
      document = {Link::purchaseInvoice, invoice.id};
    } else if (work->SourceKind == WorkSource::expense && expenses && suppliers.empty()) {
      // Expenses are not compared with a supplier. They are therefore left out as soon as
      // suppliers are selected.
      document = {Link::expense, Find<ExpenseVc>(work->SourceNr).id};
    } else {
      continue;
    }
    // The first cell leads to the document, the others to the project transaction itself.
    const Link link = {Link::projectTransaction, work.id};
    table.line({{work->SourceNr, document},
                {work->PRCode, link},
                {work->ArtCode, link},
                {work->Qty, link},
                {work->TransText, link},
                {CostOf(*work), link}});
  }
  table.total();
}

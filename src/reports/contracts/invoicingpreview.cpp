// Report 89: the invoices that the contracts would give if they were invoiced now.
#include "modules/contracts/invoicing.h"
#include "modules/sales/statistics.h"
#include "reports/contracts/door.h"
#include "reports/sales/invoices.h"
#include "reports/table.h"
#include "reports/wholedocument.h"
#include "texts/ContractInvoicingPreview.h"
#include "texts/InvoiceJournal.h"

void ContractInvoicingPreview(const RcVc &spec) {
  if (!HasPeriodToInvoice(spec)) return;
  // Net and total are collected in two tables of the same layout, so that their sums stand below
  // each other.
  const auto totalsOf = [](Report &report) {
    return Table(report, {col::Text(0, 0), col::Sum(0, documentSumColumn), col::Currency(0, 480)});
  };

  Report report(texts::ContractInvoicingPreview::Title);
  PrintInvoiceHeadings(report);
  Table net = totalsOf(report), total = totalsOf(report);
  // The callback returns true to go on with the next contract. One that is given away is passed
  // over, while a stopped report ends the run.
  MakeContractInvoices(spec, [&](ContractInvoice &one) {
    if (one.isGivenAway) return true;
    InvoiceVc &invoice = *one.invoice;
    // The invoice is only a preview, so it gets NoInvoice in place of a number before it is
    // printed.
    invoice.SerNr = NoInvoice;
    PrintInvoiceJournalEntry(report, invoice);
    net.count({{}, Signed(NetSales(invoice), invoice), invoice.CurncyCode});
    total.count({{}, Signed(invoice.Total, invoice), invoice.CurncyCode});
    return !report.stopped();
  });
  net.subtotal(texts::InvoiceJournal::Net);
  total.total();
  TellOfContracts({}, FindContractsLeftOut(spec));
}

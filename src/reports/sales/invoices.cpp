/*
 * Prints an invoice in full by translating it into the heads, rows and sums that the shared
 * document printing understands. The head comes first, then the rows by kind, then freight and
 * rounding if there are any, and last the sums.
 */
#include "reports/sales/invoices.h"

#include "definitions/language.h"
#include "ledger/money/vat.h"
#include "modules/sales/statistics.h"
#include "reports/wholedocument.h"
#include "texts/Deliveries.h"
#include "texts/Documents.h"
#include "texts/InvoiceJournal.h"
#include "texts/ReportWords.h"

using namespace texts::Documents;

// In a row of this kind OrdRow holds the number of the credited invoice.
void PrintCreditedRow(Report &report, const InvoiceVc::Row &row) {
  report.line().at(130, GetLangText(CreditOfInvoice).str() + Field2Str(&row.OrdRow, ftNumber).str());
}

void PrintInvoiceHeadings(Report &report) {
  namespace words = texts::InvoiceJournal;
  PrintHeadings(report, {words::Type, words::DueDate, words::Reference, texts::Deliveries::Order});
}

void PrintInvoiceJournalEntry(Report &report, const InvoiceVc &invoice) {
  DocumentHead head = HeadOf(invoice, invoice.InvDate);
  head.kind = InvoiceKindText(invoice.InvType);
  // The mark appears only on an invoice that has a number and is not approved; 0 means no mark.
  head.mark = invoice.OKFlag || invoice.SerNr == NoInvoice ? 0 : texts::ReportWords::NotApproved;
  head.secondDate = invoice.PayDate;
  head.reference = invoice.RefStr;
  head.order = invoice.OrderNr;
  head.deliveredTo = invoice.ShipAddr0;
  PrintHead(report, head);

  // Starts blank, not at 0, so an invoice with only prepayments, for example, shows no quantity.
  // Only item and amount rows add to it; row kinds not named below print nothing.
  m4val quantity = m4val::blank();
  for (const InvoiceVc::Row &row : RowsOf(invoice)) {
    if (row.RowKind == SalesRow::item || row.RowKind == SalesRow::amount) {
      PrintRow(report, RowOf(row));
      quantity += row.Quant;
    } else if (row.RowKind == SalesRow::credited) {
      PrintCreditedRow(report, row);
    } else if (row.RowKind == SalesRow::downPayment) {
      auto line = report.line();
      line.label(20, texts::ReportWords::Prepayment).at(130, row.Spec);
      line.right(documentSumColumn, row.Sum).right(1, row.VATCode);
    }
  }
  // Freight is a field of the invoice, not one of its rows, so a row is made for it here. It does
  // not count in the quantity.
  if (!invoice.FrPrice.isZero()) PrintRow(report, RowOf(FreightRow(invoice)));
  if (!invoice.RoundOff.isZero())
    report.line().label(130, texts::InvoiceJournal::Rounding).right(documentSumColumn, invoice.RoundOff);
  PrintSums(report, {HasVat(invoice.SalesKind) ? 0 : NotAnOrdinarySale, quantity, NetSales(invoice),
                     ChargedVat(invoice), invoice.Total, invoice.CurncyCode});
}

#include "reports/sales/invoices.h"

#include "definitions/language.h"
#include "texts/Documents.h"

using namespace texts::Documents;

void PrintCreditedRow(Report &report, const InvoiceVc::Row &row) {
  report.line().at(130, GetLangText(CreditOfInvoice).str() + Field2Str(&row.OrdRow, ftNumber).str());
}

#include "reports/sales/invoices.h"

#include "definitions/language.h"
#include "texts/Documents.h"

using namespace texts::Documents;

int InvoiceKindText(int kind) {
  constexpr int kinds[] = {Invoice, CashInvoice, CreditNote, InterestInvoice, Reminder, Payment};
  return kind >= 1 && kind <= std::ssize(kinds) ? kinds[kind - 1] : 0;
}

void PrintCreditedRow(Report &report, const InvoiceVc::Row &row) {
  report.line().at(130, GetLangText(CreditOfInvoice).str() + Field2Str(&row.OrdRow, ftNumber).str());
}

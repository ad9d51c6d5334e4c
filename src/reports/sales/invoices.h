// What the reports of invoices and receipts share.
#pragma once

#include "modules/sales/invoices.h"
#include "output/report.h"
#include "registers/RcVc.h"

// Journals have Opt3 for approved documents and Opt2 for the others.
inline bool IsApprovalAsked(bool approved, const RcVc &spec) { return approved ? spec.Opt3 : spec.Opt2; }

inline bool NumberInRange(std::int32_t number, const IntRange &range) {
  return number >= range.from && (range.to == -1 || number <= range.to);
}
// An empty selection takes all.
inline bool IsAsked(std::string_view code, std::string_view selection) {
  return selection.empty() || code == selection;
}

// An amount of the invoice as it counts: below zero for a credit note.
inline m4val Signed(const m4val &amount, const InvoiceVc &invoice) { return IsCreditNote(invoice) ? -amount : amount; }

int InvoiceKindText(int kind); // the language text, 0 for an unknown kind

void PrintCreditedRow(Report &report, const InvoiceVc::Row &row); // which invoice a credit note is for

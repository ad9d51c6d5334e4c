// Prepayments on projects. The rows of a project are its plan: amounts, and the days from which they may be invoiced. What
// was prepaid is deducted from the invoices for the work. All these amounts are in one currency, and all with VAT or all
// without it: as the customer had it when the first of them was invoiced.
#pragma once

#include "core/storedtexts.h"
#include "ledger/money/amounts.h"
#include "ledger/money/prices.h"
#include "ledger/money/totals.h"
#include "registers/InvoiceVc.h"
#include "registers/ProjectVc.h"

#include <set>
#include <string>

inline bool IsInvoiced(const ProjectVc::Row &row) { return row.PlanInvNr > 0; }
inline m4val AmountOf(const ProjectVc::Row &row) { return M4ValRound(StoredAmount(row.PlanAmount), 2); }

// Below zero such a row deducts.
inline bool IsAskedInAdvance(const InvoiceVc::Row &row) { return row.RowKind == SalesRow::downPayment && row.Sum > 0; }

// Who may have prepaid: its customer, those that it had before, and whoever pays for them.
std::set<std::string> PayersOf(const ProjectVc &project);

// Also when they were credited after an invoice had deducted them.
inline bool HasPrepayments(const ProjectVc &project) {
  return !project.PrepaidInvoiced.isZero() || !project.PrepaidDeducted.isZero();
}
inline m4val PrepaymentToDeduct(const ProjectVc &project) { return project.PrepaidInvoiced + project.PrepaidDeducted; }

// What prepayments are in. They keep it when the customer gets another currency, or prices of the other kind, and are worth
// what they were when paid.
struct PrepaidTerms {
  Str<5> currency;
  m4val rate;
  bool inclVat = false;
  Str<2> vatCode = {}; // of the next one

  // An amount on a row of a document, and what it is there.
  template <class Document>
  m4val from(const Document &document, std::string_view codeOfRow, const m4val &amount) const {
    const PriceVat own = {inclVat, codeOfRow, document.SalesKind};
    const bool isAlike = inclVat == (document.InclVAT != 0);
    const m4val same = isAlike ? amount : ConvertPrice(amount, VatOfPrice(document, codeOfRow), own);
    return document.CurncyCode == currency ? same : DivideByRate(MultiplyByRate(same, document.ExchRate), rate);
  }
  m4val into(const InvoiceVc &invoice, std::string_view codeOfRow, const m4val &amount) const;
  // In home currency and without VAT, at a rate of their currency.
  m4val net(const m4val &amount, const m4val &rateOfDay) const;
};
PrepaidTerms TermsOfPrepayments(const ProjectVc &project);
PrepaidTerms TermsOfNextPrepayment(const ProjectVc &project); // of the customer, when nothing is left of earlier ones

// What the plan asks for up to a day, invoiced or not. A plan with a final row, "=", asks for the deduction instead.
struct PlanDue {
  m4val due = m4val::blank();
  m4val agreed = m4val::blank(); // the agreed price, when the plan has a final row
  Str<60> text;                  // of the last row that counts
  bool isFinal = false;
};
PlanDue ProjectPlanDue(const ProjectVc &project, const tLongDate &day);

// A draft of that day for what the plan has made due and is not invoiced, if there is any.
std::int32_t InvoicePlan(std::string_view project, const tLongDate &day);

// What was prepaid on its project, with the VAT that it was charged: `left` of it at most, and no more than there is `room`
// for on the invoice.
void DeductPrepayments(InvoiceVc &invoice, const m4val &left, m4val room);

// Prepayments on projects. The rows of a project are its plan: amounts, and the days from which they may be invoiced. What
// was prepaid is deducted from the invoices for the work. All these amounts are in one currency: that of the customer when
// the first of them was invoiced.
#pragma once

#include "core/storedtexts.h"
#include "registers/InvoiceVc.h"
#include "registers/ProjectVc.h"

inline bool IsInvoiced(const ProjectVc::Row &row) { return row.PlanInvNr > 0; }
inline m4val AmountOf(const ProjectVc::Row &row) { return M4ValRound(StoredAmount(row.PlanAmount), 2); }

inline m4val PrepaymentToDeduct(const ProjectVc &project) { return project.PrepaidInvoiced + project.PrepaidDeducted; }

// What prepayments are in. They keep it when the customer gets another currency, and are worth what they were when paid.
struct PrepaidCurrency {
  Str<5> code;
  m4val rate;

  m4val from(const InvoiceVc &invoice, const m4val &amount) const;
  m4val into(const InvoiceVc &invoice, const m4val &amount) const;
};
PrepaidCurrency CurrencyOfPrepayments(const ProjectVc &project);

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

// Of their currency today.
m4val RateOfPrepayments(const ProjectVc &project);

// So much of what was prepaid on its project, with the VAT that it was charged.
void DeductPrepayments(InvoiceVc &invoice, const m4val &amount);

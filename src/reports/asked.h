// Checks whether a record belongs to what the user selected for a report. An empty selection matches every record, and
// a range includes both its ends. Upper and lower case are equal, for single codes as well as for ranges.
#pragma once

#include "core/trimmed.h"
#include "database/records/ranges.h"
#include "registers/RcVc.h"

inline bool IsAsked(std::string_view code, std::string_view selection) {
  selection = Trimmed(selection);
  return selection.empty() || PStrCompare(code, selection) == 0;
}

inline bool IsInPeriod(const tLongDate &date, const RcVc &spec) {
  return DateInRange(date, spec.sStartDate, spec.sEndDate);
}

// In the window of a journal, the user chooses whether it lists approved documents (Opt3), drafts (Opt2) or both.
inline bool IsApprovalAsked(bool approved, const RcVc &spec) { return approved ? spec.Opt3 : spec.Opt2; }

// The planned delivery of an order is a text, a date or a number, depending on the company's setting `PlanDelKind`.
bool PlannedDeliveryInRange(std::string_view planned, std::string_view range);

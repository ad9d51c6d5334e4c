// Whether a record is among those that the user asked for. What was left empty takes all, and both ends of a range count.
// A single code is compared as ranges are: small letters name it as well.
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

// Journals have Opt3 for approved documents and Opt2 for the others.
inline bool IsApprovalAsked(bool approved, const RcVc &spec) { return approved ? spec.Opt3 : spec.Opt2; }

// Planned deliveries are texts, dates or numbers, as the company has chosen.
bool PlannedDeliveryInRange(std::string_view planned, std::string_view range);

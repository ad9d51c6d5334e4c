// Tidies and checks what the user has selected for a report or job, in its window, on a command line or at a client.
#pragma once

#include "definitions/language.h"
#include "registers/RcVc.h"

// Removes the blanks around the texts that the user typed. Codes are changed to capitals, as registers store them.
void TidySelections(RcVc &spec, const std::vector<JobEntry> &jobs);

// Returns whether the user has typed a range of document numbers. If not, shows a message with what he typed. Reports
// name this function as their `check` (runs.h).
bool IsRangeOfNumbers(std::string_view typed);
template <auto Range> bool HasNumbers(const RcVc &spec) { return IsRangeOfNumbers(spec.*Range); }

// The list in the language file that contains this report.
inline const std::vector<JobEntry> &ListOf(const RcVc &spec) {
  // `spec.rn` is negative if the job prints documents.
  return spec.rn < 0 ? TheLanguage().documents : TheLanguage().reports;
}
std::string ListedName(const RcVc &spec); // the name under which users find the report in their list

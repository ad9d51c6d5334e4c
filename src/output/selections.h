// Tidies and checks the selections of a run, whether they come from its window, a command line or a client.
#pragma once

#include "definitions/language.h"
#include "registers/RcVc.h"

// Removes the blanks around the texts. Where the run's window asks for codes, they are written in capitals, as in the
// registers, so that the run finds them however it searches.
void TidySelections(RcVc &spec, const std::vector<JobEntry> &jobs);

// For `check` in runs.h: whether the user has typed a range of document numbers. If not, a message quotes what he
// typed.
bool IsRangeOfNumbers(std::string_view typed);
template <auto Range> bool HasNumbers(const RcVc &spec) { return IsRangeOfNumbers(spec.*Range); }

// The language file's list of reports, or of document batches (negative numbers). ListedName is the name in that list.
inline const std::vector<JobEntry> &ListOf(const RcVc &spec) {
  return spec.rn < 0 ? TheLanguage().documents : TheLanguage().reports;
}
std::string ListedName(const RcVc &spec);

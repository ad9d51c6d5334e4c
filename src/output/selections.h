// What a run is asked for, however it was started: from its window, a command line or a client.
#pragma once

#include "definitions/language.h"
#include "registers/RcVc.h"

// Takes the blanks around the texts away, which nobody sees. Where the window of the run asks for codes, they become as
// registers have them, in capitals, so that the run finds them in whichever way it looks for them.
void TidySelections(RcVc &spec, const std::vector<JobEntry> &jobs);

// For `check` of a run that is asked for documents by their numbers (runs.h). It names what is no range of them.
bool IsRangeOfNumbers(std::string_view typed);
template <auto Range> bool HasNumbers(const RcVc &spec) { return IsRangeOfNumbers(spec.*Range); }

// The list that a report or batch of documents stands in, and what it is called there.
inline const std::vector<JobEntry> &ListOf(const RcVc &spec) {
  return spec.rn < 0 ? TheLanguage().documents : TheLanguage().reports;
}
std::string ListedName(const RcVc &spec);

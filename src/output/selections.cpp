/*
 * Finds a job by its number in the lists of the language file, and tidies and tests what the user
 * typed for it, using the field types of the job's window to tell codes from other texts.
 */
#include "output/selections.h"

#include "core/trimmed.h"
#include "messages/Jobs.h"
#include "output/runs.h"

#include <algorithm>

std::string ListedName(const RcVc &spec) {
  const auto job = std::ranges::find(ListOf(spec), spec.rn, &JobEntry::number);
  return job == ListOf(spec).end() ? "" : job->name;
}

bool IsRangeOfNumbers(std::string_view typed) {
  const auto [from, to] = ParseIntRange(typed);
  // An upper end of -1 switches the comparison off: from 20 with to -1 passes, while from 20 with
  // to 10 is refused.
  const bool selectsNothing = to != -1 && from > to;
  if (selectsNothing) FailRun(msg::NoRangeOfNumbers, typed);
  return !selectsNothing;
}

void TidySelections(RcVc &spec, const std::vector<JobEntry> &jobs) {
  const auto job = std::ranges::find(jobs, spec.rn, &JobEntry::number);
  const WindowDesc &window = GetWindowDef(job == jobs.end() ? 0 : job->specification);
  const auto asksForCodes = [&](const void *text) {
    // A text is recognised by its distance from the start of spec, so tidy() needs the members
    // themselves, not copies.
    const auto at = static_cast<const std::byte *>(text) - reinterpret_cast<const std::byte *>(&spec);
    const auto field = std::ranges::find(window.fields, at, &FieldItem::offset);
    return field != window.fields.end() && (field->type == ftUpper || field->type == ftCode);
  };
  const auto tidy = [&](auto &...texts) {
    ((texts = (asksForCodes(&texts) ? UpcasePStr(PStrRemoveSpaces(texts)) : str255(Trimmed(texts))).view()), ...);
  };
  tidy(spec.SelText1, spec.SelText2, spec.SelText3, spec.SelText4, spec.SelText5, spec.SelText6, spec.SelText7,
       spec.SelCode1, spec.SelCode2, spec.SelRange2, spec.RcCurrency);
}

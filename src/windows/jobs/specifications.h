// A "specification" (RcVc) has the settings that the user chooses for a report, export, document or maintenance. This
// file fills in the default settings, and turns the periods that he types into dates.
#pragma once

#include "core/date.h"
#include "database/records/rules.h"
#include "windows/window/window.h"

struct JobEntry;
struct RcVc;

// Clears the settings, except for the job's number and its medium. Then fills in the default period and the default
// values of the job (`propose` in output/runs.h).
void InitReportSpec(RcVc &specification, int windowClass);
// Class of the window in which the user chooses the settings for the job. It can depend on the company's country.
int SpecificationOf(const JobEntry &job);
RcVc ProposedSpecification(const JobEntry &job, int medium); // the default settings of the job
str255 DefaultPeriodText();
str255 RangeText(const tLongDate &from, const tLongDate &to); // the text of a period, "from:to"

// Stores the first and last day of the typed period in `from` and `to`, and returns them as text. `typed` is the code
// of a period in the settings, or two dates: from:to. A date that was not typed stays as it is.
str255 GetPeriodDates(std::string_view typed, tLongDate &from, tLongDate &to);

// If `field` is for a period, fills in the first and last day of the typed period. Returns false, after a message, if
// the text is no period.
bool TakePeriod(RcVc &specification, int windowClass, FieldRef field);

bool AsksForPeriod(Window window, FieldRef field);
bool IsPeriod(std::string_view typed);

// If the user selected cost centres or other objects for a ledger report, puts a report for each into the job list and
// returns false. Otherwise returns true: the caller then has to put the report into the job list.
bool MayQueueAsOne(Window window);

void SpecificationFieldStored(Window window, FieldRef field); // call this after the user has changed the field

// Run specifications (RcVc) of reports, exports, documents and maintenances: default values and the periods in them.
#pragma once

#include "core/date.h"
#include "database/records/rules.h"
#include "windows/window/window.h"

struct JobEntry;
struct RcVc;

// Clears the specification and fills in the default period and what the job proposes (`propose` in output/runs.h).
// Keeps which job is run and on which medium.
void InitReportSpec(RcVc &specification, int windowClass);
// Class of the window that asks for the job's specification, in the company's country.
int SpecificationOf(const JobEntry &job);
RcVc ProposedSpecification(const JobEntry &job, int medium); // the defaults of that window
str255 DefaultPeriodText();
str255 RangeText(const tLongDate &from, const tLongDate &to); // the text of a period, "from:to"

// Turns the typed text into two dates, and returns the text as it is shown. The user may type the code of one of the
// company's periods, or from:to. If he leaves out one of the dates, `from` or `to` keeps its value.
str255 GetPeriodDates(std::string_view typed, tLongDate &from, tLongDate &to);

// If the field is for a period, fills in the dates that belong to the typed text. False: the text is no period. Then a
// message was shown, and the dates are unchanged.
bool TakePeriod(RcVc &specification, int windowClass, FieldRef field);

bool AsksForPeriod(Window window, FieldRef field);
bool IsPeriod(std::string_view typed);

// For the job list: a ledger report about several objects is queued as one report for each object. This function queues
// them. True: there are no objects, so the caller queues the report as a whole.
bool MayQueueAsOne(Window window);

void SpecificationFieldStored(Window window, FieldRef field); // call it after the user has changed the field

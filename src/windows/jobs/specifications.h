// Specifications of reports, exports, documents and maintenances: what they start with.
#pragma once

#include "core/date.h"
#include "database/records/rules.h"
#include "windows/window/window.h"

struct JobEntry;
struct RcVc;

// Emptied, with the usual period and what the run of the window proposes (`propose` in output/runs.h); what is to be run
// and where stays.
void InitReportSpec(RcVc &specification, int windowClass);
int SpecificationOf(const JobEntry &job);                    // the window that asks for it in the company's country
RcVc ProposedSpecification(const JobEntry &job, int medium); // what its window opens with
str255 DefaultPeriodText();
str255 RangeText(const tLongDate &from, const tLongDate &to); // as a period is written

// What a user typed as a period, the code of one of the company's periods or from:to, and how it is written then. A
// part that is left out keeps its date.
str255 GetPeriodDates(std::string_view typed, tLongDate &from, tLongDate &to);

// A field that was typed: when it asks for a period, its dates follow. False: it is no period, which the user has been
// told, and the dates are those that were there.
bool TakePeriod(RcVc &specification, int windowClass, FieldRef field);

bool AsksForPeriod(Window window, FieldRef field);
bool IsPeriod(std::string_view typed);

// Reports of the ledger wait as one job for each object that they are to be about. False: they do already.
bool MayQueueAsOne(Window window);

void SpecificationFieldStored(Window window, FieldRef field); // with another value: what follows from it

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

// Turns the text that the user typed into two dates, and returns them as text. `typed` is the code of a period in the
// settings, or from:to. If one of the dates is missing, `from` or `to` is not changed.
str255 GetPeriodDates(std::string_view typed, tLongDate &from, tLongDate &to);

// Call this after the user has typed into `field`. If it is a field for a period, fills in the two date fields that
// belong to it. If the text is no period, shows a message, leaves the dates unchanged and returns false.
bool TakePeriod(RcVc &specification, int windowClass, FieldRef field);

bool AsksForPeriod(Window window, FieldRef field);
bool IsPeriod(std::string_view typed);

// Called before a report is put into the job list. Returns true if the caller has to do that. If the user selected
// objects for a report on the ledger, this function puts a separate report for each object into the job list, and
// returns false.
bool MayQueueAsOne(Window window);

void SpecificationFieldStored(Window window, FieldRef field); // call this after the user has changed the field

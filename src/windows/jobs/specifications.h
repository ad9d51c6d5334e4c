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

// Turns the typed text into two dates, and returns the text as it is shown. The user may type the code of one of the
// company's periods, or from:to. If he leaves out one of the dates, `from` or `to` keeps its value.
str255 GetPeriodDates(std::string_view typed, tLongDate &from, tLongDate &to);

// If the user types a period into this field, fills in the date fields that belong to it. False: the text is no period.
// A message was shown, and the dates are unchanged.
bool TakePeriod(RcVc &specification, int windowClass, FieldRef field);

bool AsksForPeriod(Window window, FieldRef field);
bool IsPeriod(std::string_view typed);

// Called before a report is put into the job list. True: the caller may queue it as one report. False: it is a ledger
// report about some objects, and this function has queued a separate report for each object.
bool MayQueueAsOne(Window window);

void SpecificationFieldStored(Window window, FieldRef field); // call this after the user has changed the field

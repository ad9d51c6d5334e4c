// Starts the reports, exports, imports and maintenances of the user, one at a time. While one runs, the user may look
// at windows and break it off with Esc; starting another one is refused with a beep.
//
//   RcVc spec = SpecificationFor(CustPSRClass);
//   spec.SelText1 = customer.Code;
//   StartReport(spec);
#pragma once

#include "output/runs.h"
#include "windows/window/window.h"

void StartReport(const RcVc &spec); // prints to `spec.Media`
void StartExport(const RcVc &spec);
void StartImport(const RcVc &spec); // the user chooses the file
void StartMaintenance(const RcVc &spec);
void RunAsJob(const std::function<void()> &work); // other long work, such as a script
// Runs one of the batchJobs after the user has clicked OK in its window. Always returns false, as the window's rule
// `beforeDefaultAction` has to do then.
bool StartBatchJob(Window window, int job);
void StartQueuedReports(const std::function<void()> &changed); // see RunQueuedReportJobs

// True while a job runs, or when the current event has arrived in the middle of other work, such as printing the
// records of a list.
bool IsWorkUnderWay();
bool MayStartJob(); // true if no other work is under way; otherwise beeps

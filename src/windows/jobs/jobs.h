// Reports, exports and maintenances as users start them from windows, one at a time. While one runs they may look at
// windows and break it off with Esc; what would start another is refused with a beep.
//
//   RcVc spec = SpecificationFor(CustPSRClass);
//   spec.SelText1 = customer.Code;
//   StartReport(spec);
#pragma once

#include "output/runs.h"
#include "windows/window/window.h"

void StartReport(const RcVc &spec); // on the medium that it names
void StartExport(const RcVc &spec);
void StartImport(const RcVc &spec); // of a file that the user chooses
void StartMaintenance(const RcVc &spec);
void RunAsJob(const std::function<void()> &work); // such as a script
// What OK does in the window that describes one of the batchJobs. False, as the rule `beforeDefaultAction` answers.
bool StartBatchJob(Window window, int job);
void StartQueuedReports(const std::function<void()> &changed); // as RunQueuedReportJobs

// A job runs, or the event at hand has come in the middle of other work, such as the printing of a list's records.
bool IsWorkUnderWay();
bool MayStartJob(); // none is; else there is the beep

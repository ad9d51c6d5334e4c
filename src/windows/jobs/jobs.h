// Starts reports, exports, imports and maintenances, one at a time. While one runs, the user can look at windows and
// break it off with Esc. If he starts another one meanwhile, the program only beeps.
//
//   StartReport(command::ReportOn(36, IntToText(invoice.SerNr))); // prints report 36 about this invoice
#pragma once

#include "output/runs.h"
#include "windows/window/window.h"

void StartReport(const RcVc &spec); // `spec.Media`: to the screen, a printer or a file
void StartExport(const RcVc &spec);
void StartImport(const RcVc &spec); // asks the user for the file
void StartMaintenance(const RcVc &spec);
void RunAsJob(const std::function<void()> &work); // runs a script or other long work
// Closes the window in which the user has chosen the settings of a batch job, and runs the job. Always returns false,
// so that nothing else happens on OK.
bool StartBatchJob(Window window, int job);
void StartQueuedReports(const std::function<void()> &changed); // runs the job list; calls `changed` after each report

// True while a job or other long work runs, such as printing the records of a list.
bool IsWorkUnderWay();
bool MayStartJob(); // true if no other work is under way; otherwise beeps

// Runs: the reports, document batches, exports, maintenances and batch jobs that users start. Each has a number. The
// run specification (RcVc) contains what the user has chosen in the run's window, or what a rule has filled in. A run
// writes with the calls of writer.h.
//
// A module exports its runs as rows of a table, and its door adds them:
//
//   const Run SalesReports[] = {
//       {57, SalesJournal},
//       {10, [](RcVc &spec) { ItemList(spec, ItemOrder::byCode); }},
//   };
//   ...
//   reports.add(SalesReports);
//
// docs/reports.md tells how to write the body of a report.
#pragma once

#include "definitions/language.h"
#include "output/columns.h"
#include "output/pagehead.h"
#include "registers/RcVc.h"
#include "values/Medium.h"

#include <functional>
#include <map>
#include <span>

// Describes a run. Most runs only need a number and a body.
struct Run {
  int number;
  std::function<void(RcVc &)> body;
  PageHead head; // reports: the lines at the top of each page that show what was selected
  // Fills in what the run's window proposes, beside the usual period. Other options are off.
  void (*propose)(RcVc &spec) = nullptr;
  // Checks the specification before the run. False: it cannot be run, and a message was shown (reports/period.h).
  bool (*check)(const RcVc &spec) = nullptr;
  ColumnPlaces (*columns)(const RcVc &spec) = nullptr; // reports: where columns 2 to 9 are (columns.h)
  int title = 0;                                       // language text that its window proposes as first selection
  bool onlyPrints = false;                             // the report can only be printed

  // ---- exports with special text files
  void (*openFile)(const RcVc &spec) = nullptr; // opens the file, instead of OpenChosenFile()
  bool severalFiles = false;                    // may write several files where the bank fetches them
  bool hasWholeCompany = false;                 // only the user and his group may read a new file
  bool dropsEmptyFile = false;                  // an empty file never replaces one that may not have been sent yet
  // The window classes for countries that have a window of their own for this export.
  std::map<int, int> ownWindows = {};
};

class RunTable {
public:
  void add(std::span<const Run> runs);
  const Run *find(int number) const; // null when there is none
  void run(RcVc &spec) const;        // runs the body for spec.rn, if there is one

private:
  std::map<int, Run> runs_;
};

extern RunTable reports; // and document batches, which have negative numbers
extern RunTable exports;
extern RunTable maintenances;
extern RunTable batchJobs; // short jobs that only store records, each started by a window of its own

namespace BatchJob {
enum {
  paymentProposal = 52,
  purchaseOrdersFromStock,
  productionsFromStock,
  budgetFromQuotation,
  pricesFromGoodsReceipt
};
}

// The specification of the current run, or of the last one.
extern RcVc currentRun;

// For a run that is refused or cannot do all of its work: shows the message and sets runFailed. Finding nothing to do
// is no failure.
void FailRun(int message, std::string_view text = {});
extern bool runFailed; // set by FailRun; callers clear it before a run

// Media that no user chooses, beside those of values/Medium.h.
constexpr int textInMemory = 5, addedTextInMemory = 8, serverImport = 11, replyText = 12, documentFile = -15;

// ---- starting a run -------------------------------------------------------------------------------------------------
// These run what currentRun describes. A client has it run by its server, which sends back what the run writes.

void RunReportWithOutput(); // asks for the file first when the run writes one
void RunReport();           // writes to output that is open already
void RunExportJob();
void RunMaintenance();
void RunBatchJob(int job);

// Asks the user for the file to write to. When he cancels, the run does not start.
void OpenChosenFile(std::string_view proposedName = {});

// ---- where the database is open -------------------------------------------------------------------------------------

void ReportDispatcher();
void RunExport(int number);
// For exports that mark what they have exported: completes the file, and waits until it is on the user's disk, which
// may be at a client. True: the export may set its marks. Nothing can be written after this call.
bool FinishExportFile();
void DispatchMaintenance();

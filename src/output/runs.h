// A run is any report, document batch, export, maintenance or batch job that users start. Each has a number. The run
// specification (RcVc) contains what the user has chosen in the run's window, or what a rule has filled in. A run
// writes with the calls of writer.h.
//
// A module lists its runs in a table, and its door.cpp adds them:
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
  // Sets what the window of the run proposes. The usual period is always proposed, and other options are off.
  void (*propose)(RcVc &spec) = nullptr;
  // Checks the specification before the run. False: it cannot be run, and a message was shown (reports/period.h).
  bool (*check)(const RcVc &spec) = nullptr;
  ColumnPlaces (*columns)(const RcVc &spec) = nullptr; // reports: where columns 2 to 9 are (columns.h)
  int title = 0;                                       // language text that its window proposes as first selection
  bool onlyPrints = false;                             // the report can only be printed

  // ---- exports with special text files
  void (*openFile)(const RcVc &spec) = nullptr; // opens the file, instead of OpenChosenFile()
  bool severalFiles = false;                    // may write several files for a bank's program
  bool hasWholeCompany = false;                 // only the user and his group may read a new file
  bool dropsEmptyFile = false;                  // writes no empty file: it could replace one not sent yet
  // Maps countries to window classes, for countries that have a window of their own for this export.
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

extern RunTable reports; // also document batches, which have negative numbers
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

// For a run that is refused or cannot do all of its work: shows the message and sets runFailed. A run that finds
// nothing to do has not failed.
void FailRun(int message, std::string_view text = {});
extern bool runFailed; // set by FailRun; callers clear it before a run

// Media that the user cannot choose. The others are in values/Medium.h.
constexpr int textInMemory = 5, addedTextInMemory = 8, serverImport = 11, replyText = 12, documentFile = -15;

// ---- starting a run -------------------------------------------------------------------------------------------------
// These run what currentRun specifies. A client sends it to its server, which runs it and sends back what it writes.

void RunReportWithOutput(); // if it writes to a file, asks the user for the file first
void RunReport();           // writes to output that is open already
void RunExportJob();
void RunMaintenance();
void RunBatchJob(int job);

// Asks the user for the file to write to. When he cancels, the run does not start.
void OpenChosenFile(std::string_view proposedName = {});

// ---- where the database is open -------------------------------------------------------------------------------------

void ReportDispatcher();
void RunExport(int number);
// For exports that mark records as exported. Completes the file, and waits until it is on the user's disk, which may be
// at a client. Returns true when the export may set its marks. Nothing can be written after this call.
bool FinishExportFile();
void DispatchMaintenance();

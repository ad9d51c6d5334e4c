// Runs: everything that users start by its number. What a run is asked for stands in its specification, which the user
// filled in in a window or a rule by itself, and it writes with the calls of writer.h.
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

// All that is to be told of a run. Most need no more than their number and their body.
struct Run {
  int number;
  std::function<void(RcVc &)> body;
  PageHead head; // of a report: what its pages tell of what was asked for
  // What its window begins with, beside the usual period. What is not said is off.
  void (*propose)(RcVc &spec) = nullptr;
  // Whether what was asked for can be run. It tells the user why not (reports/period.h).
  bool (*check)(const RcVc &spec) = nullptr;
  ColumnPlaces (*columns)(const RcVc &spec) = nullptr; // for a report that is no table
  int title = 0;                                       // stands in the window as its first selection
  bool onlyPrints = false;                             // a report for paper alone

  // ---- of an export, whose text file is not like others
  void (*openFile)(const RcVc &spec) = nullptr; // when OpenChosenFile() alone does not do
  bool severalFiles = false;                    // it may write more than one, where the bank fetches them
  bool hasWholeCompany = false;                 // a new file is for the user and his group
  bool dropsEmptyFile = false;                  // the last one may not have been sent yet
  // Where the company's country has a window of its own for it, by country.
  std::map<int, int> ownWindows = {};
};

class RunTable {
public:
  void add(std::span<const Run> runs);
  const Run *find(int number) const; // null when there is none
  void run(RcVc &spec) const;        // the body of its number, if it has one

private:
  std::map<int, Run> runs_;
};

extern RunTable reports; // and document batches, which have negative numbers
extern RunTable exports;
extern RunTable maintenances;
extern RunTable batchJobs; // short ones that only store, each started by a window of its own

namespace BatchJob {
enum {
  paymentProposal = 52,
  purchaseOrdersFromStock,
  productionsFromStock,
  budgetFromQuotation,
  pricesFromGoodsReceipt
};
}

// The one that runs, or ran last.
extern RcVc currentRun;

// A run that is refused, or cannot do all of its work, tells the user why. One that finds nothing to do has not failed.
void FailRun(int message, std::string_view text = {});
extern bool runFailed; // since whoever wants to know cleared it

// Media that no user chooses, beside those of values/Medium.h.
constexpr int textInMemory = 5, addedTextInMemory = 8, serverImport = 11, replyText = 12, documentFile = -15;

// ---- starting one ---------------------------------------------------------------------------------------------------
// They run what currentRun describes: here, or as a client at the server, which sends back what the run writes.

void RunReportWithOutput(); // asks for the file first when the run writes one
void RunReport();           // on output that is open
void RunExportJob();
void RunMaintenance();
void RunBatchJob(int job);

// Asks the user where to write to. Without an answer the run ends before it begins.
void OpenChosenFile(std::string_view proposedName = {});

// ---- where the database is open -------------------------------------------------------------------------------------

void ReportDispatcher();
void RunExport(int number);
// For an export that marks what it has written, and may do so only when the file lies whole on the disk of its user, be
// that at a client. Nothing more can be written after it.
bool FinishExportFile();
void DispatchMaintenance();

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
#include "registers/RcVc.h"
#include "values/Medium.h"

#include <functional>
#include <map>
#include <span>

struct Run {
  int number;
  std::function<void(RcVc &)> body;
};

class RunTable {
public:
  void add(std::span<const Run> runs);
  bool has(int number) const { return bodies_.contains(number); }
  void run(RcVc &spec) const; // the body of its number, if it has one

private:
  std::map<int, std::function<void(RcVc &)>> bodies_;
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
constexpr int bankPaymentsExport = 142; // it may write several files, where the bank fetches them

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

// ---- where the database is open -------------------------------------------------------------------------------------

void ReportDispatcher();
void RunExport(int number);
// For an export that marks what it has written, and may do so only when the file lies whole on the disk of its user, be
// that at a client. Nothing more can be written after it.
bool FinishExportFile();
void DispatchMaintenance();

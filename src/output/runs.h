// The reports, document batches, exports and other jobs that users start. In the code, each of them is a Run, and has a
// number. A record of the type RcVc has the settings that the user chose for it, such as the period. Reports and
// exports write with the calls of writer.h.
//
// Each module lists its runs in a table, and its door.cpp adds them:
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

// A report, export or other job that users start. Most of them only need a number and a body.
struct Run {
  int number;
  std::function<void(RcVc &)> body;
  PageHead head; // reports: the lines at the top of each page that show what the user selected
  // Proposes settings for this report or job to the user. Null: only the usual ones, such as the period.
  void (*propose)(RcVc &spec) = nullptr;
  // Checks what the user has chosen. Returns false after it has shown a message; the report or job is then not started.
  bool (*check)(const RcVc &spec) = nullptr;
  // Reports: the positions of columns 2 to 9. Columns 0 and 1 are the left and right edge of the page.
  ColumnPlaces (*columns)(const RcVc &spec) = nullptr;
  int title = 0;           // financial statements: the number of the text that is proposed as the title
  bool onlyPrints = false; // the report can only be printed

  // ---- exports with special text files
  void (*openFile)(const RcVc &spec) = nullptr; // opens the file, instead of OpenChosenFile()
  bool severalFiles = false;                    // may write several files for a bank's program
  bool hasWholeCompany = false;                 // contains all data: only the user and his group may read the file
  bool dropsEmptyFile = false;                  // writes no empty file: it could replace one that is still to be sent
  // Countries where this export has a settings window of its own: {{Country::sweden, ExpBankFileSwedenClass}}.
  std::map<int, int> ownWindows = {};
};

class RunTable {
public:
  void add(std::span<const Run> runs);
  const Run *find(int number) const; // null when there is none
  // Runs the report or job with the number spec.rn. Does nothing if there is none.
  void run(RcVc &spec) const;

private:
  std::map<int, Run> runs_;
};

extern RunTable reports; // also jobs that print documents; these have negative numbers, such as -50 for invoices
extern RunTable exports;
extern RunTable maintenances;
extern RunTable batchJobs; // short jobs that only store records, each started from a window of its own

namespace BatchJob {
enum {
  paymentProposal = 52,
  purchaseOrdersFromStock,
  productionsFromStock,
  budgetFromQuotation,
  pricesFromGoodsReceipt
};
}

// The settings of the report or job that is running, or of the last one.
extern RcVc currentRun;

// Shows the message and sets runFailed. Call this if a report or job is refused, or cannot do all of its work, but not
// if there is nothing to do.
void FailRun(int message, std::string_view text = {});
extern bool runFailed; // set by FailRun; to be cleared before a report or job is started

// Where a report can be written to, besides the destinations that the user can choose (values/Medium.h).
constexpr int textInMemory = 5, addedTextInMemory = 8, serverImport = 11, replyText = 12, documentFile = -15;

// ---- starting a run -------------------------------------------------------------------------------------------------
// These functions start the report or job that is described in currentRun. A client sends currentRun to its server,
// which does the work and sends back the output.

void RunReportWithOutput(); // if the report goes to a text file, opens the file first
void RunReport();           // if the report goes to a text file, the caller has to open the file first
void RunExportJob();
void RunMaintenance();
void RunBatchJob(int job);

// Asks the user for the file to write to. If he cancels, the report or export is not started.
void OpenChosenFile(std::string_view proposedName = {});

// ---- where the database is open -------------------------------------------------------------------------------------

void ReportDispatcher();
void RunExport(int number);
// Ends the file of an export. Returns true if it is complete on the user's disk. Only then may the export mark records
// as exported.
bool FinishExportFile();
void DispatchMaintenance();

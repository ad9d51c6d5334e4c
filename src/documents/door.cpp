#include "documents/door.h"

#include "database/network/readahead.h"
#include "documents/marks.h"
#include "output/documents.h"

// Registers the batches, which print the documents of many records. Each runs inside a DocumentBatch, so that the user
// is asked for the printer only once.
static void AddBatches(std::span<const Run> runs) {
  for (const Run &run : runs) {
    Run batch = run;
    batch.body = [body = run.body](RcVc &spec) {
      const DocumentBatch together(spec.AskPrinter == 1, spec.Media);
      const ReadAhead ahead;
      body(spec);
    };
    reports.add({&batch, 1});
  }
}

void JoinDocuments() {
  AddActions(PrintingActions());
  AddRequests(MarkRequests());
  AddBatches(RecordBatches());
  AddBatches(LabelBatches());
  AddBatches(ReminderBatches());
  AddBatches(AdviceBatches());
}

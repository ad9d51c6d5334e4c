// Counts the documents that a job makes or posts, and shows their number to the user at the end. For this, the job is
// wrapped in Counting where it is listed:
//
//   {.number = 13, .body = Counting(msg::DocumentsMade, InvoiceDeliveries)},
//
// StoreJobDocument (ledger/records/jobs.h) counts the documents that it stores. Other jobs call CountDocuments.
#pragma once

#include "registers/RcVc.h"

#include <functional>

void CountDocuments(int count = 1);

// Wraps the body of a job: at its end, the user sees the message (messages/Jobs.h), followed by the number of
// documents. A job that fails without having made a document does not show this message.
std::function<void(RcVc &)> Counting(int message, std::function<void(RcVc &)> body);

// ---- between the job and the code that starts it --------------------------------------------------------------------

struct DocumentCount {
  std::int16_t message = 0; // the text shown before the number of documents; 0: nothing is shown
  std::int32_t documents = 0;
};
extern DocumentCount documentsOfRun;

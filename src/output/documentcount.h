// How many documents a job makes or posts, which its user is told at the end. The row of the job says so:
//
//   {.number = 13, .body = Counting(msg::DocumentsMade, InvoiceDeliveries)},
//
// Those that are stored as documents of a job count by themselves (ledger/records/jobs.h).
#pragma once

#include "registers/RcVc.h"

#include <functional>

void CountDocuments(int count = 1);

// The number follows the message (messages/Jobs.h). A job that fails before it has made any has told the user enough.
std::function<void(RcVc &)> Counting(int message, std::function<void(RcVc &)> body);

// ---- between the run and the one who starts it ----------------------------------------------------------------------

struct DocumentCount {
  std::int16_t message = 0; // 0: there is nothing to tell
  std::int32_t documents = 0;
};
extern DocumentCount documentsOfRun;

// JoinDocuments() registers what prints documents: actions for a single record, and jobs for many records.
#pragma once

#include "ledger/records/actions.h"
#include "output/runs.h"

void JoinDocuments();

std::span<const RecordAction> PrintingActions();
std::span<const Run> RecordBatches();
std::span<const Run> LabelBatches();
std::span<const Run> ReminderBatches();
std::span<const Run> AdviceBatches();

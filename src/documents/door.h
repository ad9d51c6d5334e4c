// JoinDocuments registers the printed documents with the rest of the program: their record actions and their batches,
// which the tables below list.
#pragma once

#include "ledger/records/actions.h"
#include "output/runs.h"

void JoinDocuments();

std::span<const RecordAction> PrintingActions();
std::span<const Run> RecordBatches();
std::span<const Run> LabelBatches();
std::span<const Run> ReminderBatches();
std::span<const Run> AdviceBatches();

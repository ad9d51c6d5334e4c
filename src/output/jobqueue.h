// The queue of reports: the user adds reports to it, and later runs them one after the other. The queue is lost when
// the program ends. `job` is a position in the queue, from 0.
#pragma once

#include "registers/RcVc.h"

#include <functional>
#include <vector>

bool QueueReportJob(const RcVc &spec, int medium); // false: the queue is full; a message is shown
std::vector<std::string> QueuedJobNames();
const RcVc *QueuedJob(int job); // null when there is none
void RemoveQueuedJob(int job);
// Runs the queued reports, and calls `changed` after each. When the user breaks off a report, or chooses no printer for
// it, that report and all later ones stay in the queue.
void RunQueuedReportJobs(const std::function<void()> &changed);

// Returns the default title of a financial statement, such as "Balance sheet".
str255 RepDefaultRangeText(int report);

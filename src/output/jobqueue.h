// The queue of reports: the user adds reports to it, and later runs them one after the other. It is lost when the
// program ends. Jobs are counted from 0, in the order of the job list.
#pragma once

#include "registers/RcVc.h"

#include <functional>
#include <vector>

bool QueueReportJob(const RcVc &spec, int medium); // false: the queue is full; a message is shown
std::vector<std::string> QueuedJobNames();
const RcVc *QueuedJob(int job); // null when there is none
void RemoveQueuedJob(int job);
// Runs the queued reports, and calls `changed` after each. When the user breaks a report off or chooses no printer for
// it, this report and the ones behind it stay in the queue.
void RunQueuedReportJobs(const std::function<void()> &changed);

// The text that a report's window proposes as the first selection: the title of the report if it has one, else the
// range that the user has stored for it in the settings, else nothing.
str255 RepDefaultRangeText(int report);

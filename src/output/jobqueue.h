// Reports that wait: the user puts them there one by one and lets them run one after the other. The queue lives as long
// as the program. Jobs count from 0, as the job list shows them.
#pragma once

#include "registers/RcVc.h"

#include <functional>
#include <vector>

bool QueueReportJob(const RcVc &spec, int medium); // false: the queue is full, which the user is told
std::vector<std::string> QueuedJobNames();
const RcVc *QueuedJob(int job); // null when there is none
void RemoveQueuedJob(int job);
// Until the user breaks off, or does not choose a printer: that report and the others stay. `changed` is called after each.
void RunQueuedReportJobs(const std::function<void()> &changed);

// What the user has set as the selection of a report that he starts, empty when he has not.
str255 RepDefaultRangeText(int report);

#include "output/jobqueue.h"

#include "blocks/RepDefsBlock.h"
#include "core/userbreak.h"
#include "database/records/records.h"
#include "definitions/language.h"
#include "messages/Reports.h"
#include "output/runs.h"

#include <deque>

static constexpr std::size_t longestQueue = 30;
static std::deque<RcVc> queue;

bool QueueReportJob(const RcVc &spec, int medium) {
  if (queue.size() == longestQueue) {
    ShowLangMessage(msg::ReportQueueFull);
    return false;
  }
  queue.push_back(spec);
  queue.back().Media = static_cast<std::int16_t>(medium);
  return true;
}

static std::string JobName(int number) {
  for (const auto *list : {&TheLanguage().reports, &TheLanguage().documents})
    for (const JobEntry &entry : *list)
      if (entry.number == number) return entry.name;
  return {};
}

std::vector<std::string> QueuedJobNames() {
  std::vector<std::string> names;
  for (const RcVc &job : queue) names.push_back(JobName(job.rn));
  return names;
}

const RcVc *QueuedJob(int job) { return job >= 0 && job < static_cast<int>(queue.size()) ? &queue[job] : nullptr; }

void RemoveQueuedJob(int job) {
  if (QueuedJob(job)) queue.erase(queue.begin() + job);
}

void RunQueuedReportJobs(const std::function<void()> &changed) {
  userBreak = false;
  while (!queue.empty() && !userBreak) {
    const RcVc job = currentRun = queue.front();
    queue.pop_front();
    RunReportWithOutput();
    if (userBreak) queue.push_front(job);
    changed();
  }
}

str255 RepDefaultRangeText(int report) {
  if (const Run *run = reports.find(report); run && run->title) return GetLangText(run->title);
  for (const auto &favourite : SettingsRows<RepDefsBlock>())
    if (favourite.RepNr == report) return favourite.RangeText.view();
  return {};
}

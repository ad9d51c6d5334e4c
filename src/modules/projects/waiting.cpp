#include "modules/projects/waiting.h"

#include "modules/projects/prepaidtotals.h"
#include "modules/projects/prepayments.h"
#include "modules/projects/work.h"
#include "registers/TimeSheetVc.h"

#include <algorithm>

void WaitingForInvoices::add(const ProjectVc &project, const tLongDate &day) {
  projects_.insert(project.Code.str());
  if (!PrepaymentDue(*AsInvoicedToday(Record(project)), day).isZero()) due_.add(project.Code);
}

std::string WaitingForInvoices::timeSheets(const tLongDate &cutOff) const {
  int count = 0;
  for (auto &sheet : Walk<TimeSheetVc>()) {
    const auto waits = [&](const TimeSheetVc::Row &row) {
      const tLongDate &day = row.RowDate.empty() ? sheet->TransDate : row.RowDate;
      return Counts(row) && projects_.contains(row.PRCode.str()) && (cutOff.empty() || day <= cutOff);
    };
    count += !sheet->OKFlag && std::ranges::any_of(sheet.rows(), waits);
  }
  return count ? std::to_string(count) : "";
}

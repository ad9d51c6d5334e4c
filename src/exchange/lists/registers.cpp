// Exports a list of customers, items or activities, with one line for each of them.
#include "blocks/FormatsBlock.h"
#include "exchange/backup/sections.h"
#include "exchange/lists/door.h"
#include "exchange/sectionnames.h"
#include "exchange/text/columns.h"
#include "exchange/text/fieldlines.h"
#include "registers/ActivityVc.h"
#include "registers/CustVc.h"
#include "registers/ItemVc.h"
#include "reports/walks.h"

void ExportCustomers(const RcVc &spec) {
  ForCustomers({.codes = spec.SelText1, .categories = spec.SelText3}, [](Record<CustVc> &customer) {
    WriteLine({customer->Code, customer->CustCat, customer->Name, customer->Addr1, customer->Addr2, customer->Addr3,
               customer->Contact, customer->Phone, customer->Fax});
    ShowExported(customer->Code);
  });
}

// Writes items without their rows, so that they can be changed in a spreadsheet and imported again.
void ExportItems(const RcVc &spec) {
  // Without items, returns before the section is begun, so no heading is written. If there are
  // items but none is in the chosen ranges, the heading is still written.
  if (CountRecords(ItemVc::number) == 0) return;
  // The columns are the same for each item, so they are parsed once, before the walk.
  const TextLine columns = ParseLine(DescribeRecord(ItemVc::number), itemLineColumns);
  SectionFile file;
  file.settings(FormatsBlock::number);
  WriteSectionName(itemLines);
  ForItems({.codes = spec.SelText1, .groups = spec.SelText3}, [&](Record<ItemVc> &item) {
    LineWriter().put(columns, item.buffer());
    RepLineFeedOne();
    ShowExported(item->Code);
  });
}

void ExportTimeRecords(const RcVc &spec) {
  for (auto &activity : Walk(ActivityVc::By::TransDate).within(spec.sStartDate, spec.sEndDate).breakable()) {
    // Activities of people who were not asked for leave no line and are not shown as exported.
    if (!IsAsked(activity->EMCode, spec.SelText2)) continue;
    // `time` points into these rows and is compared with their end, so they must be kept in a
    // variable until the line is written.
    const auto rows = activity.rows();
    // Only the first row with the type TID counts. If there is none, the last field of the line is
    // empty, so that each line has ten fields.
    const auto time = std::ranges::find_if(rows, [](const ActivityVc::Row &row) { return row.TextType == "TID"; });
    WriteLine({activity->CustCode, activity->TransDate, activity->StartTime, activity->EMCode, activity->CustContact,
               activity->Comment, activity->ActType, activity->Done, activity->CustName,
               time == rows.end() ? Str<60>() : time->Spec});
    ShowExported(activity->TransDate);
  }
}

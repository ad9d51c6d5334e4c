// Projects, budgets, time sheets, prices for work, activities, contacts and work orders have to be the same whether
// they are typed, sent as text commands, or read from a text file (waysin.h).
#include "classes/orders.h"
#include "classes/projects.h"
#include "classes/sales.h"
#include "classes/stock.h"
#include "database/records/openedrecord.h"
#include "database/records/records.h"
#include "registers/ActivityVc.h"
#include "registers/ContactVc.h"
#include "registers/CostBudgetVc.h"
#include "registers/CustPriceVc.h"
#include "registers/EmplTypeVc.h"
#include "registers/ProjBudgetVc.h"
#include "registers/ProjTransVc.h"
#include "registers/ProjectVc.h"
#include "registers/TimeBudgetVc.h"
#include "registers/TimePriceVc.h"
#include "registers/TimeSheetVc.h"
#include "registers/WorkOrderVc.h"
#include "waysin.h"

TEST_P(WaysIn, OfTimeSheets) {
  using Sheet = TimeSheetVc;
  using Row = Sheet::Row;
  // The first sheet mixes small and capital letters in its codes, and its rows have days of their
  // own, before the date of the sheet. The second is approved as it comes in, so its change writes
  // the 2 that is already there. The third changes the article after storing, from TRAVEL to WORK,
  // so whatever depends on the article has to follow.
  comeInAlike(TimeSheetClass, {{.name = "hours and travelling",
                                .values = {{&Sheet::TransDate, "2026-06-05"},
                                           {0, &Row::RowDate, "2026-06-03"},
                                           {0, &Row::EMCode, "sales"},
                                           {0, &Row::PRCode, "p3"},
                                           {0, &Row::ArtCode, "work"},
                                           {0, &Row::Qty, "7.5"},
                                           {1, &Row::RowDate, "2026-06-04"},
                                           {1, &Row::EMCode, "SALES"},
                                           {1, &Row::PRCode, "P3"},
                                           {1, &Row::ArtCode, "TRAVEL"},
                                           {1, &Row::Qty, "1"}},
                                .change = {0, &Row::Qty, "8"}},
                               {.name = "approved at once",
                                .values = {{0, &Row::RowDate, "2026-06-03"},
                                           {0, &Row::EMCode, "SALES"},
                                           {0, &Row::PRCode, "P3"},
                                           {0, &Row::ArtCode, "WORK"},
                                           {0, &Row::Qty, "2"},
                                           {&Sheet::OKFlag, "1"}},
                                .change = {0, &Row::Qty, "2"}},
                               {.name = "of another kind afterwards",
                                .values = {{0, &Row::RowDate, "2026-06-03"},
                                           {0, &Row::EMCode, "SALES"},
                                           {0, &Row::PRCode, "P3"},
                                           {0, &Row::ArtCode, "TRAVEL"},
                                           {0, &Row::Qty, "2"}},
                                .change = {0, &Row::ArtCode, "WORK"}}});
}

// No window can make a new record of work on a project (ProjTransVc). So the test opens a copy of one that a time sheet
// has made.
TEST_P(WaysIn, OfWork) {
  using Work = ProjTransVc;
  // The demo company has to have work by SALES already. Without it there is nothing to copy, and
  // the code below reads from the record, so the test stops here.
  const auto hours = Find(Work::By::EMCode, "SALES");
  ASSERT_TRUE(hours);
  // Serves as madeFrom: it stores a new copy at each call and returns its id for the window to
  // open. The original is read again by id each time, so an earlier copy that was changed or
  // deleted has no influence. The copy has to be stored before its id is returned, as a window
  // cannot open a record that is not in the database.
  const auto copy = [id = hours.id] {
    Record<Work> copied;
    EXPECT_TRUE(ReadRecordById(Work::number, id, copied.buffer()));
    DuplicateRecord(Work::number, copied.buffer());
    copied->Typed = OpenedRecord::nothingTyped; // unknown in the original, which is imported
    StoreRecord(copied);
    return copied.id;
  };
  // Writes a field of the original as the text that a user or another program would give. The
  // field is passed on by its address, so the type named in the call has to fit the member: ftDate
  // for a date, ftDec3 for the quantity.
  const auto textOf = [&](auto Work::*field, FieldType type) { return Field2Str(&((*hours).*field), type).str(); };
  // Text commands and files do not see the copy, so the values repeat what it holds. The codes are
  // texts already and go in as they are. TransText is new, and the change sets a sum that the
  // values leave out.
  comeInAlike(ProjTransClass, {{.name = "hours",
                                .values = {{&Work::TransDate, textOf(&Work::TransDate, ftDate)},
                                           {&Work::ArtCode, hours->ArtCode},
                                           {&Work::PRCode, hours->PRCode},
                                           {&Work::EMCode, hours->EMCode},
                                           {&Work::Qty, textOf(&Work::Qty, ftDec3)},
                                           {&Work::TransText, "Once more"}},
                                .change = {&Work::Sum, "500"},
                                .madeFrom = copy}});
}

TEST_P(WaysIn, OfProjects) {
  using Project = ProjectVc;
  using Budget = ProjBudgetVc;
  using Row = Budget::Row;
  // The change moves the project from customer 2001 to 1001. All that a project takes over from
  // its customer has to come out the same whether that happens in the window or through a command.
  comeInAlike(ProjectClass, {{.name = "with a plan",
                              .values = {{&Project::Code, "p9"},
                                         {&Project::Name, "Counter"},
                                         {&Project::CustCode, "2001"},
                                         {&Project::PRLeader, "demo"},
                                         {0, &Project::Row::PlanDate, "2026-06-01"},
                                         {0, &Project::Row::PlanAmount, "1000"}},
                              .change = {&Project::CustCode, "1001"}}});
  // The project of the call above is deleted at the end of its journey, so the budget needs a P9
  // of its own. It belongs to customer 2001 again, which makes the budget one in euros.
  Record<ProjectVc> abroad(ProjectVc{.Code = "P9", .CustCode = "2001", .Name = "Counter"});
  StoreRecord(abroad);
  // The rows differ in what they leave out. Row 0 has a quantity alone. Row 1 has 2 at a price of
  // 500, which would be 1000, but a sum of 900, so the ways have to agree on which one counts. Row
  // 2 names an employee type, and row 3 has a sum without a quantity. The change raises row 0 from
  // 10 to 12, where price and sum are left to the program.
  comeInAlike(ProjBudgetClass, {{.name = "as worked, and at a fixed price in euros",
                                 .values = {{&Budget::PRCode, "p9"},
                                            {0, &Row::ArtCode, "work"},
                                            {0, &Row::Qty, "10"},
                                            {1, &Row::ArtCode, "haul"},
                                            {1, &Row::Qty, "2"},
                                            {1, &Row::Price, "500"},
                                            {1, &Row::Sum, "900"},
                                            {2, &Row::ArtCode, "work"},
                                            {2, &Row::EMCode, "sales"},
                                            {2, &Row::Qty, "3"},
                                            {2, &Row::RateMode, "2"},
                                            {3, &Row::ArtCode, "travel"},
                                            {3, &Row::Sum, "4000"},
                                            {3, &Row::RateMode, "2"}},
                                 .change = {0, &Row::Qty, "12"}}});
}

TEST_P(WaysIn, OfTimeAndCostBudgets) {
  using Time = TimeBudgetVc;
  using Cost = CostBudgetVc;
  // Ten hours at 690 are 6900 before the discount of 10, and the change to twelve makes 8280. The
  // discount belongs to the whole budget and not to the row, so it has to be applied again after a
  // row changes.
  comeInAlike(TimeBudgetClass, {{.name = "hours",
                                 .values = {{&Time::PRCode, "p3"},
                                            {&Time::ArtCode, "work"},
                                            {&Time::DiscountPct, "10"},
                                            {0, &Time::Row::Person, "demo"},
                                            {0, &Time::Row::BudgetQty, "10"},
                                            {0, &Time::Row::UnitPrice, "690"}},
                                 .change = {0, &Time::Row::BudgetQty, "12"}}});
  // The first budget is built from its row: 3 at 100 are 300 before the markup of 10, and 360 once
  // the price is 120. The second has no rows at all and gives the sum of 500 directly. Its change
  // is only a comment, so the 500 has to survive being stored again without rows.
  comeInAlike(CostBudgetClass, {{.name = "costs",
                                 .values = {{&Cost::PRCode, "p3"},
                                            {&Cost::ArtCode, "haul"},
                                            {0, &Cost::Row::BudgetQty, "3"},
                                            {0, &Cost::Row::UnitPrice, "100"},
                                            {0, &Cost::Row::MarkupPct, "10"}},
                                 .change = {0, &Cost::Row::UnitPrice, "120"}},
                                {.name = "only a sum",
                                 .values = {{&Cost::PRCode, "P3"}, {&Cost::ArtCode, "HAUL"}, {&Cost::BudgetSum, "500"}},
                                 .change = {&Cost::Comment, "About"}}});
}

TEST_P(WaysIn, OfPricesForWork) {
  using Time = TimePriceVc;
  using Agreed = CustPriceVc;
  using Type = EmplTypeVc;
  // The change fills Price2, which was empty when the prices came in, and must leave the 700 in
  // Price1.
  comeInAlike(TimePriceClass, {{.name = "of an hour",
                                .values = {{&Time::ArtCode, "work"}, {0, &Time::Row::Price1, "700"}},
                                .change = {0, &Time::Row::Price2, "650"}}});
  // The discount is added to a row that already has a price, so 600 and 5 stand side by side
  // afterwards.
  comeInAlike(
      CustPriceClass,
      {{.name = "agreed with a customer",
        .values = {{&Agreed::CustCode, "1001"}, {0, &Agreed::Row::ArtCode, "work"}, {0, &Agreed::Row::Price, "600"}},
        .change = {0, &Agreed::Row::Discount, "5"}}});
  // Code is both a field of the type and a column of its rows. The article is given in small
  // letters at first and in capitals in the change.
  comeInAlike(EmplTypeClass, {{.name = "employee type",
                               .values = {{&Type::Code, "x"},
                                          {&Type::Name, "Carpenter"},
                                          {0, &Type::Row::Code, "w"},
                                          {0, &Type::Row::ArtCode, "work"}},
                               .change = {0, &Type::Row::ArtCode, "TRAVEL"}}});
}

TEST_P(WaysIn, OfActivitiesWorkOrdersAndContacts) {
  using Activity = ActivityVc;
  using Contact = ContactVc;
  using Work = WorkOrderVc;
  // The time is written with a dot, "9.30", and has to be read alike in each way. No date is
  // given, so that is left to the program. The row holds text alone.
  comeInAlike(ActDClass, {{.name = "a call",
                           .values = {{&Activity::CustCode, "1001"},
                                      {&Activity::StartTime, "9.30"},
                                      {&Activity::Comment, "Tents"},
                                      {0, &Activity::Row::Spec, "Ten of them"}},
                           .change = {&Activity::Comment, "Two tents"}}});
  // The title is missing at first, so the change adds a field instead of replacing one.
  comeInAlike(ContactClass,
              {{.name = "a contact",
                .values = {{&Contact::CustCode, "1001"}, {&Contact::Contact, "Ada"}, {&Contact::Phone, "1"}},
                .change = {&Contact::Title, "Buyer"}}});
  // The planned quantity comes in with the order, the done one with the change. Afterwards the row
  // has 1 done of 2 planned.
  comeInAlike(WorkOrderClass, {{.name = "a work order",
                                .values = {{&Work::TransDate, "2026-06-03"},
                                           {&Work::Subject, "Mend the tent"},
                                           {&Work::CustCode, "1001"},
                                           {0, &Work::Row::Spec, "Sew"},
                                           {0, &Work::Row::PlanQty, "2"}},
                                .change = {0, &Work::Row::DoneQty, "1"}}});
}

// Projects: the company fits out shops. P1 is invoiced by the hours worked, after a prepayment, and P2 at a fixed
// price. P3 is not invoiced yet, so that users of the demo can do it.
#include "demo.h"
#include "modules/projects/budgets.h"
#include "modules/projects/door.h"
#include "modules/projects/prepayments.h"
#include "registers/CustVc.h"
#include "registers/ItemVc.h"
#include "registers/UserVc.h"
#include "values/InvoiceRowMode.h"

namespace {

// Stores the projects with their budgets and time sheets, and invoices them at the end of each
// month. StoreProjects goes through the table once, before the months begin, and InvoiceProjectsOf
// is then called for each month. Its invoices are handed to Pay, which collects the customers'
// payments. An invoice goes out only for the customers named there, which is how P3 stays open.
struct Project {
  const char *code, *name, *customer, *task;
  tLongDate start;
  int weeks, hours;
  int fixedPrice = 0, prepayment = 0;
};
// A fixed price or prepayment of 0 means there is none. The hours are the budget, not the work
// done: the time sheets of P1 add up to 99 against 90, those of P2 to 48 against 50.
const Project projects[] = {
    {"P1", "New shop in Åre", "1001", "Shelves and tent hall", Day(9, 7), 6, 90, 0, 15000},
    {"P2", "Store for the school's tents", "1007", "Drying racks", Day(10, 26), 3, 50, 31050},
    {"P3", "Showroom in Umeå", "1002", "Climbing wall", Day(11, 30), 3, 80},
};

// Purchase invoices and expenses for a project name these two items, so they are stored before
// either.
void StoreCostItems() {
  for (const auto &[code, name, markup] : {std::tuple("TRAVEL", "Travel and lodging", 0), {"HAUL", "Haulage", 10}}) {
    auto item = NewRecord<ItemVc>();
    item->Code = code;
    item->Name = name;
    item->Group = "SERV";
    item->ItemType = ItemKind::plain;
    // Without a markup the field keeps the value of a new record instead of getting a 0.
    if (markup) item->MarkupPct = markup;
    Enter(item);
  }
}

// Copies the names of the customer and the leader, so both records must already exist.
void StoreProject(const Project &from) {
  auto project = NewRecord<ProjectVc>();
  project->Code = from.code;
  project->Name = In(from.name);
  project->CustCode = from.customer;
  project->CustName = Find<CustVc>(from.customer)->Name;
  project->PRLeader = "DEMO";
  project->LeaderName = Find<UserVc>("DEMO")->UserName;
  project->StartDate = from.start;
  project->TimeInvMethod = from.fixedPrice ? InvoiceRowMode::byItem : InvoiceRowMode::byItemAndPerson;
  project->OtherInvMethod = InvoiceRowMode::eachEntry;
  // The plan row is dated a week before the start. For P1 that is 31 August, so the prepayment
  // belongs to the invoicing of August, before work begins.
  if (from.prepayment)
    AddRow(*project, {DateAddDays(from.start, -7), -1, std::to_string(from.prepayment), {}, "When the work begins"});
  Enter(project);
}

void StoreBudget(const Project &from) {
  const Item &work = Named(items, "WORK");
  BudgetRow row = {.ArtCode = work.code, .RowText = from.task, .Qty = from.hours, .Price = Money(work.price)};
  row.Discount = m4val::blank();
  // A fixed price replaces hours times price as the sum of the row.
  row.Sum = from.fixedPrice ? m4val(from.fixedPrice) : row.Qty * row.Price;
  row.RowInvNr = NotInvoiced;
  if (from.fixedPrice) {
    row.RateMode = BudgetRowPriceMode::fixedPrice;
    // P2 starts on 26 October and takes 3 weeks, so its milestone is 16 November.
    row.MilestoneDate = DateAddDays(from.start, 7 * from.weeks);
    // Expresses the fixed price as a discount on the hourly value: if that were 34500, a price of
    // 31050 would give 100 - 90 = 10 percent. Hours and price must not be 0 here.
    row.Discount = M4ValRound(100 - row.Sum * 100 / (row.Qty * row.Price), 1);
  }
  Record<ProjBudgetVc> budget(ProjBudgetVc{.PRCode = from.code, .ProjName = In(from.name)});
  AddRow(*budget, row);
  Enter(budget);
}

// The time sheet of the last week is not approved yet.
void StoreTimeSheet(const Project &project, int week) {
  // Counts on the project starting on a Monday; the sheet is then dated on the Friday.
  const tLongDate monday = DateAddDays(project.start, 7 * week);
  auto sheet = NewRecord<TimeSheetVc>();
  sheet->TransDate = DateAddDays(monday, 4);
  sheet->OKFlag = sheet->TransDate < today;
  sheet->Comment = In(project.name) + ", week " + std::to_string(week + 1);
  // Three entries a week, the middle one by SALES. The remainder keeps each between 3 and 8 hours:
  // the first week has 3, 5 and 7.
  for (int day = 0; day < 3; day++)
    AddRow(*sheet, {.RowDate = DateAddDays(monday, day),
                    .EMCode = day % 2 ? "SALES" : "DEMO",
                    .PRCode = project.code,
                    .ArtCode = "WORK",
                    .Qty = 3 + (week * 5 + day * 2) % 6,
                    .RowText = day ? project.task : "Planning",
                    .RowKind = 1,
                    .PriceKind = ItemKind::time});
  Enter(sheet);
}

// Gives InvoicePlan the same signature as InvoiceProjects, so that one loop can run both. It
// ignores the customer in spec and tries each project, but only P1 has a plan row.
void InvoicePrepayments(const RcVc &spec) {
  for (const Project &project : projects) InvoicePlan(project.code, spec.SelDate2);
}

} // namespace

// The project is stored before its budget and sheets, which refer to it by code.
void StoreProjects() {
  StoreCostItems();
  for (const Project &project : projects) {
    StoreProject(project);
    StoreBudget(project);
    for (int week = 0; week < project.weeks; week++) StoreTimeSheet(project, week);
  }
}

void InvoiceProjectsOf(int month) {
  RcVc spec;
  spec.SelDate1 = spec.SelDate2 = Day(month, DaysInMonth(year, month));
  if (spec.SelDate1 > today) return;
  for (const char *customer : {"1001", "1007"}) {
    spec.SelText1 = customer;
    // Prepayments go first, so they are invoiced before the hours of the same month.
    for (const auto job : {InvoicePrepayments, InvoiceProjects})
      for (const auto &invoice : RunAndSend(job, spec)) Pay(invoice, Workday(invoice->PayDate), invoice->Total);
  }
}

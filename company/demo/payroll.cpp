// The employees and their salaries. The payroll's own jobs make and post the pay slips.
#include "blocks/CashPayBlock.h"
#include "blocks/PayMatrixBlock.h"
#include "blocks/PayPeriodBlock.h"
#include "demo.h"
#include "output/runs.h"
#include "registers/DepartmentVc.h"
#include "registers/PayBracketVc.h"
#include "registers/PaySlipVc.h"
#include "registers/PayTypeVc.h"
#include "registers/PersonVc.h"

#include <deque>

namespace {

// Stores the pay rules and the staff, then pays salaries month by month. Employ has to come first,
// since the pay slips rest on its brackets, pay types and persons. PaySalaries has a job make the
// slips and adds the payday to this queue, and PostSalariesBefore later has another job post them
// and takes the day out. Accounts 2710 and 2731 tie the parts together: the brackets credit them,
// and PaySalaries reads them from the slips.
std::deque<tLongDate> payDays; // the days whose pay slips are not posted yet

// Copies the rows into one handle sized for them and stores it as a whole block, which Row::number
// selects.
template <class Row> void StoreRows(std::initializer_list<Row> rows) {
  const OwnedHandle handle(M4NewHandle(static_cast<std::int32_t>(rows.size() * sizeof(Row))));
  std::ranges::copy(rows, HandleItems<Row>(handle.get()).begin());
  StoreBlockHandle(Row::number, handle.get());
}

// A failed job ends the program, because the payments that follow are added up from its slips.
void RunJob(std::int16_t number, const tLongDate &day) {
  RcVc spec{.rn = number, .sStartDate = day};
  maintenances.run(spec);
  if (runFailed) std::exit(1);
}

// Income tax is deducted from the salary. Social contributions are a cost of the company.
void RulesOfPay() {
  // A blank upper limit leaves the last bracket without an end.
  const m4val open = m4val::blank();
  Record<PayBracketVc> tax(
      {.Code = "TAX", .Name = "Income tax", .DebitAcc = "1930", .CreditAcc = "2710", .RoundWhole = 1});
  AddRow(*tax, {0, 2000, 0, 0});
  AddRow(*tax, {2000, 50000, 30, 0});
  // 14400 is 30 percent of the 48000 between 2000 and 50000, so the tax does not jump at the
  // limit. A salary of 31000 is taxed 30 percent of 29000, or 8700.
  AddRow(*tax, {50000, open, 50, 14400});
  Enter(tax);
  Record<PayBracketVc> social({"SOCIAL", "Social contributions", 1, "7510", "2731", 1});
  // One row from 0 covers the whole salary: 31000 gives 9740.20 before any rounding.
  AddRow(*social, {0, open, Money("31.42"), 0});
  Enter(social);
  for (const auto &[code, name] : {std::pair("MONTH", "Monthly salary"), {"EXTRA", "Overtime and bonus"}}) {
    Record<PayTypeVc> type({code, name, 1, "7210", "1930"});
    for (const char *bracket : {"TAX", "SOCIAL"}) AddRow(*type, {bracket});
    Enter(type);
  }
  // Grade picks the row and step the column, both from 1: grade 2, step 3 is 33500, and grade 1,
  // step 1 is 24500.
  StoreRows<PayMatrixBlock>({{"24500", "26000", "27500"}, {"29000", "31000", "33500"}});
  StoreRows<CashPayBlock>({{"1930", "To the bank account"}});
}

} // namespace

void Employ() {
  RulesOfPay();
  for (const auto &[code, name] : {std::pair("SHOP", "The shop"), {"WHOLE", "Wholesale"}}) {
    Record<DepartmentVc> department({code, name});
    Enter(department);
  }
  const struct {
    const char *code, *name, *work, *department, *account;
    std::int16_t grade, step;
  } staff[] = {{"1", "Eva Demosson", "Manager", "WHOLE", "9999-1000001", 2, 3},
               {"2", "Jonas Säljare", "Seller", "WHOLE", "9999-1000002", 2, 1},
               {"3", "Lina Fjällman", "Shop assistant", "SHOP", "9999-1000003", 1, 1}};
  for (const auto &from : staff) {
    Record<PersonVc> person({.PerCode = from.code,
                             .Text1 = from.work,
                             .PerName = In(from.name),
                             .DepCode = from.department,
                             .MatrixRow = from.grade,
                             .MatrixCol = from.step,
                             .PayType = "MONTH",
                             .Objects = from.department,
                             .PayAccount = from.account});
    // Grade 1 alone gets the extra rows, one for each month from June to August.
    for (int month = 6; month <= 8 && from.grade == 1; month++)
      AddRow(*person, {.PayType = "EXTRA", .Comment = "Long days of summer", .Sum = 3200, .RowDate = Day(month, 1)});
    Enter(person);
  }
}

// The pay period is stored before the job runs, and also for a month whose payday is after today.
void PaySalaries(int month) {
  PayPeriodBlock period{Day(month, 1), Day(month, DaysInMonth(year, month))};
  StoreSettings(period);
  const tLongDate day = WorkdayBy(Day(month, 25));
  if (day > today) return;
  RunJob(17, payDays.emplace_back(day));

  m4val tax, contributions;
  for (auto &slip : Walk(PaySlipVc::By::TransDate, day)) {
    slip->RegDate = day;
    StoreRecord(slip);
    // Credits are negative on the slip, so subtracting them gives positive totals: a row of -8700
    // adds 8700 to the tax.
    for (const PaySlipVc::Row &row : slip.rows()) {
      if (row.Account == "2710") tax -= row.Sum;
      if (row.Account == "2731") contributions -= row.Sum;
    }
  }
  // The three sums cancel out: 8700 and 9740 on the liabilities take 18440 from 1930.
  Post(Workday(Day(month + 1, 12)), "Tax and contributions paid",
       {{"2710", tax}, {"2731", contributions}, {"1930", -tax - contributions}});
}

// The queue is in date order because the months are paid in order. Slips of the given day itself
// stay unposted.
void PostSalariesBefore(const tLongDate &day) {
  for (; !payDays.empty() && payDays.front() < day; payDays.pop_front()) RunJob(19, payDays.front());
}

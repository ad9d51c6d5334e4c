// Expenses, payments to persons, pay slips, employees and assets have to be the same whether they are typed, sent as
// text commands, or read from a text file (waysin.h).
#include "classes/ledger.h"
#include "classes/payroll.h"
#include "database/records/records.h"
#include "registers/AssetVc.h"
#include "registers/ExpenseVc.h"
#include "registers/PaySlipVc.h"
#include "registers/PersPayVc.h"
#include "registers/PersonVc.h"
#include "registers/UserVc.h"
#include "waysin.h"

namespace {

// Adds the person that the expenses and payments below name as "ann". A failed insert is reported
// but does not stop the test, so the documents after it would then fail as well.
void EnterAnn() {
  Record<UserVc> ann(UserVc{.UserCode = "ANN", .UserName = "Ann", .AccNumber = "2890", .BankAccount = "9999-7"});
  EXPECT_EQ(InsertRecord(ann), 0);
}

} // namespace

TEST_P(WaysIn, OfExpenses) {
  using T = ExpenseVc;
  using Row = T::Row;
  // Ann has to exist before the documents come in, because both give her as their person.
  EnterAnn();
  // The first expense names dollars and a date but no rate, so each way has to look one up for 3
  // June. Only its second row has a VAT code. The second expense gives the VAT itself, 12 on a sum
  // of 125, and no date; the change then sets the date to 10 June.
  comeInAlike(
      ExpenseClass,
      {{.name = "in dollars, whose rate nobody tells",
        .values = {{&T::PersonCode, "ann"},
                   {&T::TransDate, "2026-06-03"},
                   {&T::CurncyCode, "usd"},
                   {0, &Row::Account, "5810"},
                   {0, &Row::Sum, "1000"},
                   {1, &Row::Account, "6110"},
                   {1, &Row::Sum, "50"},
                   {1, &Row::VATCode, "2"}},
        .change = {0, &Row::Sum, "1200"}},
       {.name = "with the VAT of the receipt",
        .values = {{&T::PersonCode, "ann"}, {0, &Row::Account, "5810"}, {0, &Row::Sum, "125"}, {0, &Row::VATVal, "12"}},
        .change = {&T::TransDate, "2026-06-10"}}});
}

TEST_P(WaysIn, OfPaymentsToPersons) {
  using T = PersPayVc;
  using Row = T::Row;
  EnterAnn();
  // In both payments the change is the approval itself, so the stored payment is first compared
  // unapproved. The first leaves its value in the company's own currency to be worked out. The
  // second gives it as 955.50 for 100 dollars, which is 9.555 for each, and this has to be kept
  // instead of a rate from the register.
  comeInAlike(PersPaymentClass, {{.name = "in dollars",
                                  .values = {{&T::TransDate, "2026-06-03"},
                                             {&T::PayMode, "b"},
                                             {&T::CurncyCode, "usd"},
                                             {0, &Row::PersonCode, "ann"},
                                             {0, &Row::Sum, "100"}},
                                  .change = {&T::ApprovedFlag, "1"}},
                                 {.name = "as the bank has told",
                                  .values = {{&T::PayMode, "b"},
                                             {&T::CurncyCode, "usd"},
                                             {0, &Row::PersonCode, "ann"},
                                             {0, &Row::Sum, "100"},
                                             {&T::BasePayVal, "955.50"}},
                                  .change = {&T::ApprovedFlag, "1"}}});
}

TEST_P(WaysIn, OfPaySlipsEmployeesAndAssets) {
  using Slip = PaySlipVc;
  // A pay slip has one column for sums, so the payment from 1930 is written as -1000 against the
  // 1000 on 7210. The change is only a comment and leaves that balance alone.
  comeInAlike(PaySlipClass, {{.name = "pay slip",
                              .values = {{&Slip::TransDate, "2026-06-25"},
                                         {&Slip::PerCode, "1"},
                                         {0, &Slip::Row::Account, "7210"},
                                         {0, &Slip::Row::Objects, "shop"},
                                         {0, &Slip::Row::Sum, "1000"},
                                         {1, &Slip::Row::Account, "1930"},
                                         {1, &Slip::Row::Sum, "-1000"}},
                              .change = {&Slip::Comment, "Holidays"}}});
  // PayType occurs twice, as a field of the employee and as a column of the rows. The value with a
  // row number goes to the column, so "month" and "extra" do not meet.
  comeInAlike(EmployeeClass, {{.name = "employee",
                               .values = {{&PersonVc::PerCode, "9"},
                                          {&PersonVc::PerName, "Nils"},
                                          {&PersonVc::PayType, "month"},
                                          {0, &PersonVc::Row::PayType, "extra"},
                                          {0, &PersonVc::Row::Sum, "500"}},
                               .change = {0, &PersonVc::Row::Sum, "600"}}});
  // The supplier is given after the row, in the order of the window, although it is a field of the
  // asset. The row has a date and nothing else, so whatever else it needs has to be filled in
  // alike.
  comeInAlike(ATDClass, {{.name = "asset",
                          .values = {{&AssetVc::Code, "car9"},
                                     {&AssetVc::Name, "Car"},
                                     {&AssetVc::AcqDate, "2026-06-03"},
                                     {&AssetVc::AcqVal, "90000"},
                                     {0, &AssetVc::Row::TransDate, "2026-06-03"},
                                     {&AssetVc::VECode, "502"}},
                          .change = {&AssetVc::VECode, "501"}}});
}

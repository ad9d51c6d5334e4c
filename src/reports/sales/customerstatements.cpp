// Report 18: the open invoices of each customer, as a printed statement would show them.
#include "texts/CustomerStatements.h"
#include "documents/values/statements.h"
#include "output/report.h"
#include "reports/asked.h"
#include "reports/links.h"
#include "reports/sales/door.h"
#include "texts/CustomerAccounts.h"

namespace {

using namespace texts::CustomerStatements;

// Walks the customers in the asked range, lets OpenInvoicesOf build a Statement for each one that
// passes the filters, and prints those that `asked` wants. The heading and the lines share these
// column positions, so a column is moved for both at once.
constexpr int nameAt = 60, numberAt = 220, dueAt = 280, daysEnd = 370, besideCurrency = 445, amountEnd = 480;

void StatementReportLines(Report &report, const Statement &statement, bool withInterest) {
  report.keepTogether(4);
  report.rule();
  report.line()
      .at(0, statement.customer.Code, LinkOf(statement.customer))
      .between(nameAt, amountEnd - 30, statement.customer.Name)
      .right(amountEnd, statement.currency);
  report.goesOn(statement.customer.Code.str() + "  " + statement.customer.Name.str());
  for (const StatementEntry &entry : statement.entries) {
    auto line = report.line();
    line.skip(2); // the columns of the customer's code and name
    // Both branches must fill three columns, or the balance lands in the wrong one. Money on
    // account has no due date or days, so it skips two after its comment. The days change sign: 12
    // days left show as -12.
    if (entry.kind == StatementKind::onAccount)
      line.at(numberAt, entry.comment).skip(2);
    else
      line.at(numberAt, entry.number).at(dueAt, entry.due).right(daysEnd, {-entry.daysLeft, ftLong});
    // An entry in another currency than the statement's names its own, and its balance moves left
    // to make room.
    if (entry.currency == statement.currency)
      line.right(amountEnd, entry.balance);
    else
      line.right(besideCurrency, entry.balance).right(amountEnd, entry.currency);
  }
  report.rule(daysEnd + 10, amountEnd);
  auto total = report.line();
  total.skip(2);
  // Interest uses the number and days columns and skips the one between them. Without it the same
  // three are skipped, which keeps the total under the balances.
  if (withInterest)
    total.label(numberAt, texts::CustomerAccounts::Interest).skip(1).right(daysEnd, statement.interest);
  else
    total.skip(3);
  total.right(amountEnd, statement.total);
  report.endsHere();
}

} // namespace

void CustomerStatements(const RcVc &spec) {
  const bool onlyWhoWantsThem = spec.Opt4 == 1;
  OpenInvoicesAsked asked(spec);
  asked.objects = spec.SelText2;
  asked.withCreditNotes = spec.Opt5;

  Report report(Title);
  report.line()
      .label(0, Customer)
      .label(nameAt, Name)
      .label(numberAt, Invoice)
      .label(dueAt, DueDate)
      .labelRight(daysEnd, Days)
      .labelRight(amountEnd, Amount);
  for (auto &customer : Walk<CustVc>().within(SplitRange(spec.SelText1)).breakable()) {
    // Both tests need only the customer's record, so they come before the work of building a
    // statement.
    if ((onlyWhoWantsThem && !customer->RemindFlag) || !IsOfCategory(*customer, spec.SelText3)) continue;
    if (const Statement statement = OpenInvoicesOf(*customer, asked); asked.wants(statement))
      StatementReportLines(report, statement, !spec.SelDate1.empty());
  }
  report.rule();
}

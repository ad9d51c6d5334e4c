/*
 * Prints the accounts of customers or suppliers, either entry by entry with a running balance or
 * as one line of balances for each account. The caller passes the entries of one partner to add(),
 * then calls print(), which prints the collected accounts and empties them for the next partner;
 * printTotals() comes last. Entries are kept apart by currency, so a partner has one account for
 * each currency.
 */
#include "reports/subledgers/ledger.h"

#include "definitions/language.h"
#include "reports/period.h"
#include "texts/CustomerLedger.h"
#include "texts/CustomerOpenInvoices.h"

using namespace texts::CustomerLedger;

namespace {
constexpr int kindColumn = 60, numberColumn = 125, debitColumn = 300, creditColumn = 375, balanceColumn = 450;
}

SubLedger::SubLedger(const RcVc &spec, const Layout &layout)
    : layout_(layout), first_(spec.sStartDate), last_(LastDayOf(spec)), report_(layout.title),
      balances_(report_, {col::Text(layout.balancesOnly ? layout.partner : 0, 0),
                          col::Name(layout.balancesOnly ? Name : 0, 60, 225), col::Sum(OpeningBalance, debitColumn),
                          col::Sum(Change, creditColumn), col::Sum(Balance, balanceColumn), col::Currency(0, 1)}) {
  // With balances only, the lines of this table start at once. Otherwise its headings wait until
  // printTotals(), after the accounts with their entries.
  if (layout.balancesOnly) balances_.headings();
}

// The sign makes a normal debt positive on both sides: debit 100 and credit 30 give 70 for a
// customer, but -70 where the company is the one that owes. A struck entry changes no balance.
m4val SubLedger::changeBy(const LedgerEntry &entry) const {
  if (entry.isStruck) return 0;
  return layout_.isOwedByCompany ? entry.credit - entry.debit : entry.debit - entry.credit;
}

// Entries are kept in the order in which they are added and are not sorted later, so the caller
// must add them by date for the running balance and the month rules to make sense.
void SubLedger::add(LedgerEntry entry) {
  // Leaves before the account is looked up, since the lookup would create one for a currency used
  // only after the period.
  if (entry.date > last_) return;
  Account &account = accounts_[entry.currency.str()];
  if (entry.date < first_)
    account.opening += changeBy(entry);
  else
    account.entries.push_back(std::move(entry));
}

void SubLedger::print(std::string_view code, std::string_view name, std::string_view currency) {
  // Drops currencies that were settled before the period, such as an invoice of 100 and its
  // payment of 100, both earlier.
  std::erase_if(accounts_,
                [](const auto &each) { return each.second.opening.isZero() && each.second.entries.empty(); });
  // The lookup alone creates an empty account, so a partner without entries still appears, with
  // zeros in the given currency.
  if (accounts_.empty() && !layout_.withoutEmpty) accounts_[std::string(currency)];
  // Takes the accounts out of the member, so that nothing is carried over to the next partner.
  for (const auto &[shownIn, account] : std::exchange(accounts_, {})) {
    m4val change;
    for (const LedgerEntry &entry : account.entries) change += changeBy(entry);
    const std::vector<Table::Cell> cells = {code, name, account.opening, change, account.opening + change, shownIn};
    if (!layout_.balancesOnly) {
      printEntries(code, name, shownIn, account);
      balances_.count(cells);
    } else if (!layout_.withoutEmpty || !account.opening.isZero() || !change.isZero()) {
      // Without empty accounts, one that opens at zero and has an invoice and a payment of 100 in
      // the period is left out here, although the layout with entries prints it.
      balances_.line(cells);
    }
  }
}

void SubLedger::printEntries(std::string_view code, std::string_view name, std::string_view currency,
                             const Account &account) {
  using texts::CustomerOpenInvoices::No, texts::CustomerOpenInvoices::Type;
  Table table(report_,
              {col::Text(Date, 0), col::Text(Type, kindColumn), col::Name(No, numberColumn, 235),
               col::Sum(Debit, debitColumn), col::Sum(Credit, creditColumn), col::Figure(Balance, balanceColumn)});
  report_.keepTogether(9);
  report_.line().at(0, code).between(kindColumn, balanceColumn, name).right(1, currency);
  report_.goesOn(std::string(code) + "  " + std::string(name));
  report_.rule();
  table.headings();
  m4val balance = account.opening;
  // Uncounted, so that the opening balance stays out of the sums of the period's debits and
  // credits.
  table.uncounted({{}, {}, GetLangText(OpeningBalanceRow), {}, {}, balance});
  const LedgerEntry *before = nullptr;
  for (const LedgerEntry &entry : account.entries) {
    if (PollUserBreak()) return;
    // `before` is null at the first entry, so no rule is drawn directly under the opening balance.
    const bool beginsMonth = before && before->date.month != entry.date.month;
    before = &entry;
    if (layout_.rulesMonths && beginsMonth) report_.rule(creditColumn, balanceColumn, lightRule);
    if (&entry == &account.entries.back()) report_.keepTogether(6); // keeps the last entry on one page with the sums
    balance += changeBy(entry);
    const str255 kind = GetLangText(entry.kind);
    const std::vector<Table::Cell> cells = {entry.date,  kind,         {entry.number, entry.link},
                                            entry.debit, entry.credit, entry.isStruck ? m4val::blank() : balance};
    entry.isStruck ? table.struck(cells) : table.line(cells);
  }
  report_.rule(debitColumn - 60, balanceColumn);
  if (!account.entries.empty()) {
    const m4val debits = table.sum(3), credits = table.sum(4), net = debits - credits;
    table.uncounted({{}, {}, GetLangText(Total), debits, credits});
    // The net is debit less credit whichever side owes, and it is shown without a sign in the
    // column it belongs to: debits of 100 and credits of 130 give 30 under credit.
    table.uncounted({{},
                     {},
                     GetLangText(ChangeRow),
                     net.isNegative() ? m4val::blank() : net,
                     net.isNegative() ? -net : m4val::blank()});
  }
  table.uncounted({{}, {}, GetLangText(ClosingBalance), {}, {}, balance});
  report_.endsHere();
  report_.line(10);
}

void SubLedger::printTotals() {
  if (!layout_.balancesOnly) balances_.headings(false);
  balances_.total();
}

// The ledgers of customers, suppliers and persons, and that of the receivables accounts: for each of them the balance
// before the period, what was entered in it, and the balance after it.
#pragma once

#include "output/report.h"
#include "registers/RcVc.h"
#include "reports/table.h"

#include <deque>
#include <map>

struct LedgerEntry {
  tLongDate date;
  int kind;           // a text of the language
  std::string number; // of its document
  Link link = {};
  Str<5> currency = {}; // of debit and credit, empty where they are in home currency
  m4val debit = m4val::blank(), credit = m4val::blank();
  bool isStruck = false;
};

class SubLedger {
public:
  struct Layout {
    int title, partner = 0;       // the second heads the codes where only balances are shown
    bool isOwedByCompany = false; // credits raise the balance
    bool balancesOnly = false, withoutEmpty = false, rulesMonths = false;
  };
  SubLedger(const RcVc &spec, const Layout &layout);

  // Of the one who is printed next, in the order of their days. Those before the period make its opening balance.
  void add(LedgerEntry entry);
  void addOpeningBalance(const m4val &balance) { accounts_[""].opening += balance; }
  // Once for each currency that he has entries in; when he has none, in the one that is given.
  void print(std::string_view code, std::string_view name, std::string_view currency = {});
  void printTotals();

private:
  struct Account {
    m4val opening;
    std::deque<LedgerEntry> entries; // so many that a vector would take long to move them
  };

  m4val changeBy(const LedgerEntry &entry) const;
  void printEntries(std::string_view code, std::string_view name, std::string_view currency, const Account &account);

  const Layout layout_;
  const tLongDate first_, last_;
  Report report_;
  Table balances_;
  std::map<std::string, Account> accounts_; // by currency
};

// Prints the ledgers of customers, suppliers, persons and receivables accounts. Each has the balance before the period,
// the entries of the period, and the balance after it.
#pragma once

#include "output/report.h"
#include "registers/RcVc.h"
#include "reports/table.h"

#include <deque>
#include <map>

struct LedgerEntry {
  tLongDate date;
  int kind;           // ID of the translated text for the kind of document
  std::string number; // number of the document
  Link link = {};
  Str<5> currency = {}; // of `debit` and `credit`; empty for home currency
  m4val debit = m4val::blank(), credit = m4val::blank();
  bool isStruck = false;
};

class SubLedger {
public:
  struct Layout {
    int title, partner = 0;       // IDs of translated texts; `partner` is the heading of the first column
    bool isOwedByCompany = false; // credits raise the balance
    bool balancesOnly = false, withoutEmpty = false, rulesMonths = false;
  };
  SubLedger(const RcVc &spec, const Layout &layout);

  // Adds an entry to the ledger that the next print() prints. Entries have to be added in the order of their dates.
  // Entries before the period are added to the opening balance.
  void add(LedgerEntry entry);
  void addOpeningBalance(const m4val &balance) { accounts_[""].opening += balance; }
  // Prints the ledger of one customer, supplier, person or account, once for each currency of its entries. If it has no
  // entries, prints it in `currency`, or nothing if `withoutEmpty` is set.
  void print(std::string_view code, std::string_view name, std::string_view currency = {});
  void printTotals();

private:
  struct Account {
    m4val opening;
    std::deque<LedgerEntry> entries; // a vector would move all entries each time it grows
  };

  m4val changeBy(const LedgerEntry &entry) const;
  void printEntries(std::string_view code, std::string_view name, std::string_view currency, const Account &account);

  const Layout layout_;
  const tLongDate first_, last_;
  Report report_;
  Table balances_;
  std::map<std::string, Account> accounts_; // the key is the currency
};

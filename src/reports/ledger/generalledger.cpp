// Report 6: account by account, all that was posted in the period, with the balance after each row.
#include "texts/GeneralLedger.h"
#include "definitions/language.h"
#include "ledger/books/accountindex.h"
#include "ledger/books/objects.h"
#include "ledger/books/references.h"
#include "ledger/records/periods.h"
#include "registers/ObjectVc.h"
#include "reports/asked.h"
#include "reports/ledger/accounts.h"
#include "reports/ledger/door.h"
#include "reports/ledger/sidesums.h"
#include "reports/links.h"
#include "reports/period.h"
#include "texts/CustomerLedger.h"
#include "texts/Sources.h"

#include <algorithm>

using namespace texts::GeneralLedger;
namespace words = texts::CustomerLedger;

namespace {

// These are numbers of columns, not positions. 0 and 1 are the left and right edges of the paper;
// from 2 on they follow the list in GeneralLedgerColumns() in door.cpp: date at 76, debit at 335,
// credit at 400, balance at 465, then the text and the objects. A change in the order there moves
// the columns here.
enum Column { number = 0, date = 2, objects = 7, text = 6, debit = 3, credit = 4, balance = 5, vatCode = 1 };
constexpr int textEnd = 280, paperEdge = 480;

// The number of the transaction, such as 2005.17 or INV.10001. Ledger rows that come from no transaction get their kind
// and number, such as SIM:3 for a simulation.
str255 NumberOf(const LedgerSource &source) {
  if (source.transaction) return FormatTransactionNumber(source.sourceType, source.number);
  // Whatever is neither a simulation nor a pay slip is labelled as account amounts, so a new kind
  // of source needs its own case here.
  const int kind = source.record == SimulationVc::number ? texts::Sources::Simulation
                   : source.record == PaySlipVc::number  ? texts::Sources::PaySlip
                                                         : texts::Sources::AccountAmounts;
  return GetLangText(kind).str() + ":" + std::to_string(source.number);
}

// Joins the texts that are not empty, with commas between them.
str255 Joined(std::initializer_list<std::string_view> texts) {
  str255 all;
  for (const std::string_view text : texts) {
    // The comma needs text on both sides: "", "Rent", "" gives "Rent" without a stray comma.
    if (!all.empty() && !text.empty()) all += ", ";
    all += text;
  }
  return all;
}

// The text of a ledger row. If it is only the name of the account or the text of the document, it is left out, as the
// report prints both anyway.
str255 TextOf(const LedgerSource &source, const AccountEntry &entry, const AccountVc &account) {
  // An account named "Rent of premises" makes the row text "Rent" redundant, and so does a
  // document text that ends in "Rent". An empty row text counts as known too, which changes
  // nothing.
  const bool isKnown =
      account.Comment.view().starts_with(entry.text) || std::string_view(source.text).ends_with(entry.text);
  const std::string_view own = isKnown ? "" : entry.text;
  return source.transaction ? Joined({source.reference, source.text, own})
                            : Joined({source.text, source.reference, own});
}

// The first three accounts on the other side of the transaction: those credited for a debit, those debited for a
// credit.
str255 CounterAccounts(const TransactionVc &transaction, bool ofDebit) {
  str255 accounts;
  int count = 0;
  for (const AccountEntry &other : EntriesOf(transaction)) {
    // For a debit, a row without a credit is passed over, and the other way round.
    if ((ofDebit ? other.credit : other.debit).isBlank()) continue;
    // Rows are counted, not different accounts. The fourth matching row adds the dots and ends the
    // search.
    if (++count > 3) return accounts += "...";
    PStrAppendItem(accounts, other.account, accounts.capacity);
  }
  return accounts;
}

// Prints report 6 for one set of selections. print() goes through the accounts; printAccount()
// reads the rows of one account with a callback that filters them, sums them and, in the detailed
// variant, prints them at once. `total` and `vatSums` gather over all accounts and are printed
// last, so an object serves for one run.
class Ledger {
public:
  explicit Ledger(const RcVc &spec) : spec(spec) {
    if (spec.SelText6.empty()) return;
    for (auto &object : Walk(ObjectVc::By::OTCode, spec.SelText6)) objectsOfType.push_back(object->Code);
  }

  void print(const TextRange &accounts) {
    if (detailed) {
      report.line(10);
    } else {
      auto line = report.line(20);
      line.label(0, Account).label(50, Name).labelRight(debit, Debit).labelRight(credit, Credit).labelRight(1, Balance);
    }
    if (CountRecords(TransactionVc::number) == 0) report.line().label(0, ThereAreNoTransactions);
    for (auto &account : Walk<AccountVc>().within(accounts).breakable()) printAccount(*account);
    // In the detailed variant printFoot() draws a rule after each account, so none is needed here.
    if (!detailed) report.rule(9, 1);
    labelled(report.line(), Total).right(debit, total.debit).right(credit, total.credit);
    if (withNumbers) PrintTransactionNumbers(report, spec);
    if (withVATSums) vatSums.printByVATCode(report, {60, 90, debit, credit});
  }

private:
  void printAccount(const AccountVc &account) {
    const bool reversed = ShowsCreditsPositive(account);
    // Only balances change their sign. Debits and credits stay on their own sides: with a credit
    // of 100 on such an account, `running` is -100 and 100 is shown.
    const auto shown = [&](const m4val &amount) { return reversed ? -amount : amount; };
    const m4val opening = openingOf(account);
    m4val running = opening;
    DebitAndCredit moved;
    int rows = 0, month = 0;
    const auto take = [&](const LedgerSource &source, const AccountEntry &entry) {
      if (!isAsked(source, entry)) return;
      // Corrected rows are printed struck through but change no sum, and their balance is left
      // blank.
      if (!entry.struck) {
        running += entry.net();
        moved += {entry.debit, entry.credit};
        if (withVATSums) vatSums.add(entry.vatCode, OnItsSide(entry.net()));
      }
      const int before = std::exchange(month, MonthIndex(source.date));
      // Rows are counted in the overview too, as the count decides below whether the account is
      // printed. The head waits for the first row, so an account without asked rows leaves no
      // empty table. Later rows get a light rule when the month changes.
      const bool isFirst = rows++ == 0;
      if (!detailed) return;
      if (isFirst)
        printHead(account);
      else if (month != before)
        report.rule(8, 1, lightRule);
      printRow(account, source, entry, entry.struck ? m4val::blank() : shown(running));
    };
    ReadAccount(account.AccNumber, spec.sStartDate, LastDayOf(spec), take, withStruck ? Struck::read : Struck::leftOut);
    // If rows are selected by text or VAT code, the opening balance is 0, so accounts without a
    // matching row are left out even without Opt31.
    if (rows == 0 && opening.isZero() && (onlyUsed || onlySomeRows)) return;
    total += moved;

    if (!detailed) {
      auto line = report.line();
      line.at(0, account.AccNumber, links::account).at(50, account.Comment);
      line.right(debit, moved.debit + 0).right(credit, moved.credit + 0).right(1, shown(running));
      return;
    }
    // No row has printed the head, so the name is still missing above the opening balance.
    if (rows == 0) printName(account);
    printFoot(moved, shown(opening), shown(running));
  }

  // The opening balance of the account. It is 0 if the user selected rows by their text or VAT code: only the selected
  // rows are summed then.
  m4val openingOf(const AccountVc &account) const {
    if (onlySomeRows) return 0;
    AccountFilter filter = AskedAmounts(account, spec);
    // Typed objects already narrow the filter, so the selected type needs no extra work. Only a
    // type without typed objects is summed object by object below.
    if (!onlyWithType || !filter.objects.empty()) return BalanceBeforePeriod(account, AccountSums(filter), spec);
    m4val sum;
    for (const auto &object : objectsOfType) {
      filter.objects = object;
      sum += BalanceBeforePeriod(account, AccountSums(filter), spec);
    }
    return sum;
  }

  bool isAsked(const LedgerSource &source, const AccountEntry &entry) const {
    if (source.simulated && !withSimulations) return false;
    if (onlyWithType && objectsOf(entry).empty()) return false;
    // If only a type is selected, the line above has already tested the objects. Typed objects
    // must match as well.
    if ((!onlyWithType || !spec.SelText4.empty()) && !Belongs(source, entry, spec.SelText4)) return false;
    if (!IsAsked(entry.vatCode, spec.SelText1)) return false;
    // PStrFindNoCase() gives a position from 1, and 0 if nothing is found. The full row text is
    // searched, even where TextOf() leaves it out of the print, but the reference is not.
    return spec.SelText7.empty() || PStrFindNoCase(Joined({source.text, entry.text}), spec.SelText7) > 0;
  }

  // The objects of a ledger row (cost centres, projects). If the user selected a type of objects, only the objects of
  // this type are returned.
  str255 objectsOf(const AccountEntry &entry) const {
    if (spec.SelText6.empty()) return entry.objects;
    str255 list;
    for (const auto &object : ObjectsIn(entry.objects))
      if (std::ranges::count(objectsOfType, object)) PStrAppendItem(list, object, list.capacity);
    return list;
  }

  void printName(const AccountVc &account) {
    report.keepTogether(7);
    const std::string name = GetLangText(AccountRow).str() + account.AccNumber.str() + "  " + account.Comment.str();
    report.line().at(0, name);
    // endsHere() in printFoot() is the counterpart. Each account that gets a name in the detailed
    // variant also gets a foot.
    report.goesOn(name);
  }

  void printHead(const AccountVc &account) {
    printName(account);
    report.rule();
    report.headings();
    auto line = report.line();
    line.label(number, TransNo).label(date, words::Date);
    if (withObjects) line.label(objects, withCounterAccounts ? Account : Objects);
    line.label(text, Text).labelRight(debit, Debit).labelRight(credit, Credit).labelRight(balance, Balance);
    report.rule();
  }

  void printRow(const AccountVc &account, const LedgerSource &source, const AccountEntry &entry, const m4val &after) {
    auto line = report.line();
    line.struck(entry.struck);
    line.at(number, NumberOf(source), {source.transaction ? Link::transaction : Link::document}).at(date, source.date);
    // Counter accounts take the column of the objects if both are asked for. A row whose net
    // amount is 0 is treated as a debit.
    if (withCounterAccounts)
      line.at(objects, source.transaction ? CounterAccounts(*source.transaction, !entry.net().isNegative()) : "");
    else if (withObjects)
      line.at(objects, objectsOf(entry));
    line.between(text, wrapsText ? textEnd : paperEdge, TextOf(source, entry, account));
    line.right(debit, entry.debit).right(credit, entry.credit).right(balance, after).right(vatCode, entry.vatCode);

    if (!withCurrencies || entry.currency.empty()) return;
    auto below = report.line();
    // skip() takes the flag as 0 or 1, so the objects cell is passed over only if there is one.
    // The currency stands below the date and its rate below the text.
    below.struck(entry.struck).skip(1).at(date, entry.currency).skip(withObjects).at(text, {entry.rate, ftDec4});
    below.right(debit, entry.curDebit).right(credit, entry.curCredit);
  }

  // Prints the label of a sum in the text column.
  ReportLine &labelled(ReportLine &&line, int label) const {
    // The skipped cells are those before the text: number, date and, if shown, objects. The line
    // is a temporary, so the amounts must be chained in the same statement.
    return line.skip(!detailed ? 1 : withObjects ? 3 : 2).label(text, label);
  }

  void printFoot(const DebitAndCredit &moved, const m4val &opening, const m4val &closing) {
    // Without movement only the opening balance is printed, as the closing balance would be the
    // same.
    const bool hasMoved = !moved.debit.isBlank();
    if (hasMoved) report.keepTogether(5);
    if (hasMoved) {
      report.rule(9, 1);
      labelled(report.line(), words::Total).right(debit, moved.debit).right(credit, moved.credit);
      report.line(5);
    }
    if (!onlySomeRows) labelled(report.line(), OpeningBalance).skip(2).right(balance, opening);
    if (hasMoved) {
      // The net change goes to both columns, and the formats pick the side: debits of 500 and
      // credits of 200 make a debit of 300.
      const m4val change = moved.net();
      labelled(report.line(), words::ChangeRow).right(debit, {change, ftDebit}).right(credit, {change, ftCredit});
      if (!onlySomeRows) labelled(report.line(), words::ClosingBalance).skip(2).right(balance, closing);
    }
    report.endsHere();
    report.rule();
    report.line();
  }

  // Keep this order. Members are initialised as declared: the options read `spec`, `withObjects`
  // reads `withCounterAccounts`, and `wrapsText` reads `withObjects`.
  const RcVc &spec;
  const bool detailed = spec.RepVariant == 0, onlyUsed = spec.Opt31, withSimulations = spec.Opt82;
  // With Opt3, rows without an object of the selected type stay in the report; their objects
  // column is empty.
  const bool withStruck = spec.Opt2, onlyWithType = !spec.SelText6.empty() && !spec.Opt3;
  const bool onlySomeRows = !spec.SelText7.empty() || !spec.SelText1.empty();
  const bool withCounterAccounts = spec.Opt4, withNumbers = spec.Opt5, withVATSums = spec.Opt6;
  const bool withObjects = spec.Opt7 || withCounterAccounts || !spec.SelText6.empty();
  const bool wrapsText = spec.Opt8 || withObjects, withCurrencies = spec.Opt9;

  Report report{Title};
  std::vector<Str<20>> objectsOfType;
  DebitAndCredit total;
  SideSums vatSums;
};

} // namespace

void GeneralLedger(RcVc &spec) {
  // This must come before the Ledger is made: the report begins with that object, and its page
  // head needs the range that is copied to `spec` here.
  const TextRange accounts = AskedAccounts(spec);
  Ledger(spec).print(accounts);
}

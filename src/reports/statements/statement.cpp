// Reports 21, 22 and 42 to 51: balance sheets and income statements. The user defines the rows of each statement in a
// register. A row is a heading, a list of accounts, or a sum of earlier rows.
#include "blocks/CompanyBlock.h"
#include "definitions/language.h"
#include "ledger/books/objects.h"
#include "registers/BalRow1Vc.h"
#include "registers/BalRowVc.h"
#include "registers/ObjectVc.h"
#include "registers/ResRow1Vc.h"
#include "registers/ResRowVc.h"
#include "reports/ledger/accounts.h"
#include "reports/statements/accountlists.h"
#include "reports/statements/columns.h"
#include "reports/statements/door.h"
#include "reports/statements/formulas.h"
#include "texts/FinancialStatements.h"
#include "values/AccountChoice.h"
#include "values/AmountUnit.h"

#include <map>

using namespace texts::FinancialStatements;

namespace {

using Row = BalRowVc; // the rows of all statements have the same fields
enum RowKind { ofAccounts = 1, sumOfRows, heading };
enum SignFilter { withoutNegative = 1, onlyNegative };

std::vector<Row> RowsIn(Register number) {
  std::vector<Row> rows;
  Row row{};
  Recid id;
  KeyWalk walk(number, Row::By::main.name);
  for (bool found = walk.first(&row, 0, id); found; found = walk.next(&row, id)) rows.push_back(row);
  return rows;
}

// Companies choose for each kind of account whether its credits are shown as positive.
StatementAmounts WithSignOf(int accountKind, const StatementAmounts &amounts) {
  const auto &company = Settings<CompanyBlock>();
  const std::int16_t turned[] = {company.StatementSign0, company.StatementSign1, company.StatementSign2,
                                 company.StatementSign3, company.StatementSign4};
  return accountKind >= 0 && accountKind < std::ssize(turned) && turned[accountKind] ? -amounts : amounts;
}

// Statements can show all amounts as percentages of one key figure: the one that the company has defined with the code
// DIV. Returns its value, or 0 if there is none.
m4val BaseOfPercentages() {
  const auto formulas = FormulasOf(KeyFiguresBlock::number);
  const std::size_t base = FindFormula(formulas, GetLangText(DIV));
  return base == formulas.size() ? 0 : 0 + WorkOutFormulas(std::span(formulas).first(base + 1)).back().amount;
}

class Statement {
public:
  Statement(Report &report, const RcVc &spec, const StatementColumns &columns)
      : report_(report), spec_(spec), columns_(columns), accounts_(tableOf(0, 50)), objects_(tableOf(15, 70)) {
    accounts_.headings();
    if (!spec.SelText6.empty())
      for (auto &object : Walk(ObjectVc::By::OTCode, spec.SelText6).breakable()) objectsOfType_.push_back(*object);
  }

  void print(const Row &row) {
    switch (row.Kind) {
    case ofAccounts: return printAccounts(row);
    case sumOfRows: return printSum(row);
    case heading: report_.keepTogether(7); report_.line(20).at(0, row.RowText);
    }
  }

private:
  Table tableOf(int codePlace, int namePlace) const {
    const auto [first, second, third] = columns_.columns();
    return Table(report_, {col::Text(0, codePlace), col::Name(0, namePlace, 225), first, second, third});
  }
  void printLine(Table &table, const Table::Cell &code, std::string_view name, const StatementAmounts &amounts) {
    const auto [first, second, third] = columns_.shown(amounts);
    table.uncounted({code, name, first, second, third});
  }

  void printSum(const Row &row) {
    StatementAmounts sum;
    for (const ListTerm &term : TermsOf(row.Accounts))
      if (const auto found = sums_.find(TextToInt(term.code)); !term.code.empty() && found != sums_.end())
        term.isSubtracted() ? sum -= found->second : sum += found->second;
    sums_[row.SerNr] = sum;
    if (row.RowText.empty()) return;
    if (!listsAccounts()) report_.rule(230, 480);
    printLine(accounts_, row.RowText, {}, WithSignOf(row.SignClass, sum));
    report_.line();
  }

  bool listsAccounts() const { return spec_.Opt129 < AccountChoice::totalsOnly; }

  void printAccounts(const Row &row) {
    StatementAmounts sum;
    rowIsHeaded_ = false;
    for (const auto *list : {&row.Accounts, &row.Accounts2, &row.Accounts3})
      ForAccountsIn(*list, [&](const AccountVc &account, bool subtracted) {
        const StatementAmounts amounts = printAccount(row, account);
        subtracted ? sum -= amounts : sum += amounts;
      });
    sums_[row.SerNr] = sum;

    const StatementAmounts shown = WithSignOf(row.SignClass, sum);
    if (rowIsHeaded_) {
      report_.rule(230, 480);
      printLine(accounts_, GetLangText(Total).str() + row.RowText.str(), {}, shown);
      report_.line();
    } else if (!row.RowText.empty() && !listsAccounts() &&
               (spec_.Opt129 == AccountChoice::totalsOnly || !sum.isZero())) {
      report_.keepTogether(2);
      printLine(accounts_, row.RowText, {}, shown);
    }
  }

  // Returns the amounts to add to the sum of the row. Prints the account only if the row has a text: a row without a
  // text is only used in the sums of other rows.
  StatementAmounts printAccount(const Row &row, const AccountVc &account) {
    const StatementAmounts amounts = columns_.amountsOf(account.AccNumber, spec_.SelText4, row.ValueKind);
    const bool negative = columns_.decisive(amounts) < 0;
    if (row.SignFilter == (negative ? withoutNegative : onlyNegative)) return {};
    if (!spec_.SelText6.empty()) return printObjects(row, account, amounts);
    if (listsAccounts()) printWhole(row, account, amounts);
    return amounts;
  }

  void printWhole(const Row &row, const AccountVc &account, const StatementAmounts &amounts) {
    if (row.RowText.empty() || (amounts.isZero() && spec_.Opt129 != AccountChoice::allAccounts)) return;
    makeRoom(row, 1);
    printLine(accounts_, {account.AccNumber, {Link::generalLedger}}, account.Comment,
              WithSignOf(account.AccType, amounts));
  }

  // Prints a line for each object (such as a cost centre) that the account has amounts for, and returns their sum. With
  // the option "Amounts without object" (`Opt3`), the account's other amounts are printed and added as well.
  StatementAmounts printObjects(const Row &row, const AccountVc &account, const StatementAmounts &whole) {
    const bool withRest = spec_.Opt3, printed = !row.RowText.empty();
    const auto print = [&](std::string_view code, std::string_view name, const StatementAmounts &amounts) {
      if (printed) printLine(objects_, code, name, WithSignOf(account.AccType, amounts));
    };
    StatementAmounts ofObjects;
    bool begun = false;
    for (const ObjectVc &object : objectsOfType_) {
      if (!columns_.mayHaveAmounts(account.AccNumber, object.Code)) continue;
      const ObjectList objects = SortObjectList(object.Code.str() + "," + spec_.SelText4.str());
      const StatementAmounts amounts = columns_.amountsOf(account.AccNumber, objects, row.ValueKind);
      if (amounts.isZero()) continue;
      if (printed) makeRoom(row, begun ? 3 : 4);
      if (printed && !begun) report_.line().at(0, account.AccNumber, {Link::generalLedger}).at(50, account.Comment);
      begun = true;
      print(objects, object.Name, amounts);
      ofObjects += amounts;
    }
    if (begun) {
      if (StatementAmounts rest = whole; withRest && !(rest -= ofObjects).isZero())
        print({}, GetLangText(WithoutObject), rest);
      print({}, GetLangText(TotalObjects), withRest ? whole : ofObjects);
    } else if (withRest) {
      printWhole(row, account, whole);
    }
    return withRest ? whole : ofObjects;
  }

  // Starts a new page if `lines` lines and the total of `row` do not fit on this one.
  void makeRoom(const Row &row, int lines) {
    const bool isFirst = !std::exchange(rowIsHeaded_, true);
    report_.keepTogether(lines + (isFirst ? 4 : 2));
    if (!isFirst) return;
    // Prints the text of the row as a heading. The row's accounts follow below it.
    report_.line().at(0, row.RowText);
    report_.rule();
  }

  Report &report_;
  const RcVc &spec_;
  const StatementColumns &columns_;
  Table accounts_, objects_;
  std::vector<ObjectVc> objectsOfType_;
  std::map<std::int32_t, StatementAmounts> sums_; // sums of the rows so far, by row number
  bool rowIsHeaded_ = false;
};

void PrintStatement(RcVc &spec, Register rowRegister, bool ofBalances) {
  const bool inPercent = spec.Opt127 == AmountUnit::keyFigure;
  const m4val base = inPercent && !ofBalances ? BaseOfPercentages() : 0;
  if (inPercent && base.isZero()) spec.Opt127 = AmountUnit::withDecimals; // nothing to divide by: shows amounts
  const StatementColumns columns(spec, ofBalances, M4ValDiv100(base));

  Report report(TitleOf(spec));
  Statement statement(report, spec, columns);
  if (!spec.SelText6.empty() && spec.Opt129 == AccountChoice::totalsOnly) {
    report.line(20).label(0, ObjectTypeCannotBe);
    return;
  }
  const std::vector<Row> rows = RowsIn(rowRegister);
  if (rows.empty()) report.line(20).label(0, StatementNoRows);
  for (const Row &row : rows) statement.print(row);
  if (spec.Opt5) PrintTransactionNumbers(report, spec);
  if (!base.isZero()) report.line().label(0, AmountsAreDividedBy).right(340, M4ValRound(base, 2));
}

} // namespace

void BalanceSheet(RcVc &spec) { PrintStatement(spec, BalRowVc::number, true); }
void IncomeStatement(RcVc &spec) { PrintStatement(spec, ResRowVc::number, false); }

// A company can define more balance sheets and income statements. The rows of each are in a register of their own.
// These registers are numbered in the same order as the reports.
void OwnBalanceSheet(RcVc &spec) {
  PrintStatement(spec, static_cast<Register>(BalRow1Vc::number + spec.rn - firstOwnBalanceSheet), true);
}
void OwnIncomeStatement(RcVc &spec) {
  PrintStatement(spec, static_cast<Register>(ResRow1Vc::number + spec.rn - firstOwnIncomeStatement), false);
}

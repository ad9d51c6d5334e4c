// Report 17: the setup of the ledger. The user chooses its sections.
#include "texts/LedgerSetup.h"
#include "blocks/AccConvBlock.h"
#include "blocks/CompanyBlock.h"
#include "blocks/KeyFiguresBlock.h"
#include "blocks/VATCodesBlock.h"
#include "definitions/language.h"
#include "registers/AccountVc.h"
#include "registers/AutoTransVc.h"
#include "registers/BFVc.h"
#include "registers/BalRowVc.h"
#include "registers/BudgetVc.h"
#include "registers/ObjTypeVc.h"
#include "registers/ObjectVc.h"
#include "registers/ResRowVc.h"
#include "registers/RevBudgetVc.h"
#include "reports/ledger/door.h"
#include "reports/links.h"
#include "reports/table.h"
#include "texts/BalanceSheet.h"
#include "texts/FinancialStatements.h"
#include "texts/IncomeStatement.h"
#include "texts/KeyFigures.h"

using namespace texts::LedgerSetup;

namespace {

// Starts a section and returns its table, ready for rows. Keeping eight lines together prevents a
// title and its column headings from standing alone at the foot of a page. The table prints to
// `report`, which must outlive it.
Table Section(Report &report, int title, std::vector<col::Column> columns) {
  report.headings();
  report.keepTogether(8);
  report.line(20).label(0, title);
  Table table(report, std::move(columns));
  table.headings();
  return table;
}

void ListCompany(Report &report, const RcVc &) {
  const auto &company = Settings<CompanyBlock>();
  report.line().label(0, Company).at(150, company.Name);
  report.line().label(0, Address).at(150, company.Addr1);
  // The second and third lines of the address are printed only if they are filled, so a short
  // address leaves no gaps.
  for (const auto *address : {&company.Addr2, &company.Addr3})
    if (!address->empty()) report.line().at(150, *address);
  report.line().label(0, Telephone).at(150, company.Phone);
}

// A row of the balance sheet, such as B20, or of the income statement, such as I10, with the accounts that it sums up.
// The report shows beside each account in which rows it is.
struct NamedRow {
  std::string name, accounts;
};
template <class T> void AddAccountRows(std::vector<NamedRow> &rows, int letter) {
  // Rows of another kind than 1 are passed over, so an account that only they mention shows no
  // row. Name and accounts are copied, as they are needed after this walk has ended.
  for (auto &row : Walk<T>())
    if (row->Kind == 1) rows.push_back({GetLangText(letter).str() + std::to_string(row->SerNr), row->Accounts.str()});
}

void ListAccounts(Report &report, const RcVc &) {
  // The position is the account type that is stored in AccType: 0 is an asset, 3 is income. The
  // order must not change.
  constexpr int kinds[] = {Asset, Liability, Equity, Income, Cost};
  // Both statements are read once, before the walk over the accounts, and not again for each
  // account.
  std::vector<NamedRow> rows;
  AddAccountRows<BalRowVc>(rows, texts::BalanceSheet::B);
  AddAccountRows<ResRowVc>(rows, texts::IncomeStatement::I);
  Table table = Section(report, ChartOfAccounts,
                        {col::Text(AccountNumber, 0), col::Name(AccountName, 50, 270), col::Figure(VAT, 295),
                         col::Text(AccountCurrency, 305), col::Name(texts::FinancialStatements::Rows, 360, 430),
                         col::Figure(AccountType, 480)});
  for (auto &account : Walk<AccountVc>().breakable()) {
    // Begins empty for each account. An account in the selections of B20 and I10 gets both names,
    // those of the balance sheet first.
    str255 inRows;
    for (const auto &[name, accounts] : rows)
      if (CodeInSelection(account->AccNumber, accounts)) PStrAppendItem(inRows, name, str255::capacity);
    // A stored type outside 0 to 4 gets text number 0 and does not read past the array.
    const int kind = account->AccType >= 0 && account->AccType < std::ssize(kinds) ? kinds[account->AccType] : 0;
    table.line(
        {account->AccNumber, account->Comment, account->VATCode, account->CurncyCode, inRows, GetLangText(kind)});
  }
}

void ListObjectTypes(Report &report, const RcVc &) {
  Table table = Section(report, ObjectTypes, {col::Text(ObjectTypeCode, 0), col::Text(ObjectTypeName, 50)});
  for (auto &type : Walk<ObjTypeVc>().breakable()) table.line({{type->Code, LinkOf(type)}, type->Name});
}

void ListObjects(Report &report, const RcVc &) {
  // Closed objects are listed as well. The last column, which has no heading, marks them.
  Table table = Section(
      report, Objects,
      {col::Text(ObjectCode, 0), col::Name(ObjectName, 80, 300), col::Text(ObjectType, 305), col::Figure(0, 480)});
  for (auto &object : Walk<ObjectVc>().breakable())
    table.line(
        {{object->Code, LinkOf(object)}, object->Name, object->OTCode, GetLangText(object->Closed ? Closed : 0)});
}

void ListAutotransactions(Report &report, const RcVc &spec) {
  Table table = Section(report, Autotransactions,
                        {col::Text(AccountNumber, 40), col::Name(Objects, 100, 195), col::Text(RowText, 200),
                         col::Figure(Debit, 380), col::Figure(Credit, 480)});
  // AutotransactionsAsked() in door.cpp names the same two codes in the page head, so a change of
  // the range here must be made there too.
  for (auto &pattern : Walk<AutoTransVc>().within(spec.SelCode1, spec.SelCode2).breakable()) {
    // Keeps the name of an autotransaction on the same page as the start of its rows.
    report.keepTogether(3);
    report.line().at(0, pattern->Code, LinkOf(pattern)).at(100, pattern->Name);
    for (const AutoTransVc::Row &row : pattern.rows())
      table.line({{row.Account, links::account}, row.Objects, row.RowText, row.DebitText, row.CreditText});
  }
}

void ListDistributions(Report &report, const RcVc &) {
  Table table = Section(report, BudgetDistributions,
                        {col::Text(DistributionCode, 0), col::Name(DistributionName, 50, 300), col::Figure(Weight, 380),
                         col::Figure(Percent, 480)});
  for (auto &distribution : Walk<BFVc>().breakable()) {
    table.line({{distribution->Code, LinkOf(distribution)}, distribution->Name, distribution->Total});
    // The periods are numbered from 1 again for each distribution, in the order of its rows. The
    // empty first cell puts the number below the distribution's name. The percentage is the share
    // of the stored total: a weight of 3 in a total of 12 gives 25.
    for (std::int32_t period = 1; const BFVc::Row &row : distribution.rows())
      table.line({{}, period++, row.Weight, M4ValTimes100(row.Weight) / distribution->Total});
    report.line(10);
  }
}

// The column `Total` has the total that is stored in the budget. It is not worked out from the distribution over the
// periods, as users may have typed the amounts of single periods.
void ListBudgets(Report &report, const RcVc &) {
  Table table = Section(report, Budgets,
                        {col::Text(BudgetAccount, 0), col::Name(BudgetObjects, 60, 145),
                         col::Name(BudgetComment, 150, 335), col::Text(Distribution, 340), col::Figure(Total, 480)});
  for (auto &budget : Walk(BudgetVc::By::ObjAccKey).breakable())
    table.line({{budget->Account, links::account}, budget->Objects, budget->Comment, budget->BFCode, budget->Total});
}

// Lists which revised budgets there are, by account and objects. Unlike the section on budgets, it
// prints no distribution and no total.
void ListRevisedBudgets(Report &report, const RcVc &) {
  Table table =
      Section(report, RevisedBudgets,
              {col::Text(RevisedAccount, 0), col::Name(RevisedObjects, 60, 145), col::Text(RevisedComment, 150)});
  for (auto &budget : Walk(RevBudgetVc::By::ObjAccKey).breakable())
    table.line({{budget->Account, links::account}, budget->Objects, budget->Comment});
}

void ListKeyFigures(Report &report, const RcVc &) {
  namespace words = texts::KeyFigures;
  Table table =
      Section(report, texts::LedgerSetup::KeyFigures,
              {col::Text(words::Code, 0), col::Name(words::Name, 50, 165), col::Name(words::Formula, 170, 480)});
  // The formula is printed as it was typed; nothing is worked out here.
  for (const auto &figure : SettingsRows<KeyFiguresBlock>()) table.line({figure.Code, figure.Name, figure.Formula});
}

void ListVATCodes(Report &report, const RcVc &) {
  Table codes = Section(report, VATCodes,
                        {col::Text(ObjectCode, 0), col::Name(ObjectName, 50, 230), col::Figure(Percent, 280),
                         col::Text(OutputVAT, 300), col::Text(InputVAT, 365), col::Text(ExtraAccount, 430)});
  for (const auto &code : SettingsRows<VATCodesBlock>())
    codes.line({code.VATCode, code.VATText, code.NetPrc, code.OutputVATAcc, code.InputVATAcc, code.ExtraAcc});
  // Without rows for the kinds of sale, the second table is left out altogether, title included.
  // The headings for code and name are borrowed from the section on objects in both tables.
  if (SettingsRows<AccConvBlock>().empty()) return;
  report.line(20);
  Table accounts = Section(report, AccountsBySalesKind,
                           {col::Text(ObjectCode, 0), col::Name(ObjectName, 50, 295), col::Text(Domestic, 300),
                            col::Text(InEU, 365), col::Text(Export, 430)});
  for (const auto &code : SettingsRows<AccConvBlock>())
    accounts.line({code.Code, code.Comment, code.SalesAcc0, code.SalesAcc1, code.SalesAcc2});
}

} // namespace

void LedgerSetup(const RcVc &spec) {
  // Pairs an option with the function that prints its section; the order here is the order on
  // paper. The functions share one signature so that they fit in this table, which is why most of
  // them ignore the selections. A new section needs a function and a pair here.
  constexpr std::pair<std::int16_t RcVc::*, void (*)(Report &, const RcVc &)> sections[] = {
      {&RcVc::Opt2, ListCompany},   {&RcVc::Opt3, ListAccounts},         {&RcVc::Opt4, ListObjectTypes},
      {&RcVc::Opt5, ListObjects},   {&RcVc::Opt7, ListAutotransactions}, {&RcVc::Opt8, ListDistributions},
      {&RcVc::Opt9, ListBudgets},   {&RcVc::Opt10, ListRevisedBudgets},  {&RcVc::Opt11, ListKeyFigures},
      {&RcVc::Opt12, ListVATCodes},
  };
  Report report(Title);
  for (const auto &[asked, list] : sections) {
    // Reads the option through the pointer to member. If no option is set, the report has a title
    // but no sections.
    if (!(spec.*asked)) continue;
    list(report, spec);
    report.line(20);
  }
}

// Imports ledger data from files of older program versions. There, a company had only one fiscal year, whose dates are
// in the section with the company's name. Number series and opening balances belong to that year.
#include "blocks/CompanyBlock.h"
#include "definitions/language.h"
#include "exchange/codes.h"
#include "exchange/import/fiscalyears.h"
#include "exchange/import/import.h"
#include "exchange/ledger/incoming.h"
#include "exchange/older/sections.h"
#include "exchange/text/fixedwidth.h"
#include "ledger/books/entries.h"
#include "ledger/books/transactions.h"
#include "ledger/records/numbers.h"
#include "messages/Import.h"
#include "texts/AccountingFiles.h"

namespace {

DateRange YearOfFile() {
  const auto &company = Settings<CompanyBlock>();
  return company.YearStart.empty() ? GetFiscalYearDates(Today()) : DateRange{company.YearStart, company.YearEnd};
}

// If the line has nothing but a month as YYMM, returns the first day of that month, otherwise an empty date.
tLongDate MonthOnLine() {
  const std::string month = PStrPadLeft(importFile.field(), '0', 4).str();
  const bool isAlone = importFile.restOfLine().find_first_not_of('\t') == std::string_view::npos;
  importFile.rereadLine();
  return isAlone ? ParseYYMMDD(month + "01") : tLongDate();
}

// Reads a number series: its first and last number, then `passed` columns that are ignored, then its text.
void ReadSeries(Register number, int passed) {
  const auto [first, last] = YearOfFile();
  NumberSeries series = {.ValidFrom = first, .ValidTo = last};
  series.From = TextToInt(importFile.field());
  series.To = TextToInt(importFile.field());
  while (passed--) importFile.field();
  series.SeriesText = importFile.field();
  if (series.To > 0) AddNumberSeriesEntry(number, series);
}

} // namespace

void ReadCompanyWithYear(int version) {
  const std::string signs = "StatementSign0 StatementSign1 StatementSign2 StatementSign3 StatementSign4 LedgerSign0 "
                            "LedgerSign1 LedgerSign2 LedgerSign3 LedgerSign4 ExportSign0 ExportSign1 ExportSign2 "
                            "ExportSign3 ExportSign4";
  const BlockDesc &desc = *FindBlockDesc(CompanyBlock::number);
  CompanyBlock company = Settings<CompanyBlock>();
  const auto read = [&](std::string_view columns) { ReadColumns(importFile, ParseLine(desc, columns), &company); };

  for (const char *line : {"Name", "Addr1", "Addr2", "Addr3", "-",
                           version == 2 ? "OrgNr" : "OrgNr Phone Fax BankAccount PostGiro Spare1 Spare2"})
    if (importFile.nextLine()) read(line);
  // The first month of the fiscal year is on a line of its own. Up to three lines with settings come before it.
  tLongDate firstMonth;
  for (const char *line :
       {signs.c_str(),
        version == 2 ? "Spare4 ObjectsFocus AmountFocus" : "Spare4 ObjectsFocus AmountFocus SideCheck Spare5", "-",
        "-"})
    if (firstMonth.empty() && importFile.nextRecord()) {
      firstMonth = MonthOnLine();
      if (firstMonth.empty()) read(line);
    }
  const tLongDate lastMonth = importFile.nextRecord() ? MonthOnLine() : tLongDate();
  const DateRange year = {firstMonth, lastMonth.empty() ? lastMonth : DateAddDays(DateAddMonths(lastMonth, 1), -1)};
  if (!year.first.empty() && year.first < year.last) {
    company.YearStart = year.first;
    company.YearEnd = year.last;
  }
  StoreSettings(company);
  AddFiscalYear(year);

  // The file has four lines with number series for transactions, and then one for simulations.
  constexpr int ofTransactions = 4;
  if (version == 2 && importFile.holdsData())
    for (int line = 0; line <= ofTransactions && importFile.nextRecord(); line++)
      ReadSeries(line < ofTransactions ? TransactionVc::number : SimulationVc::number, 0);
}

void ReadNumberSeries() {
  while (importFile.nextRecord()) ReadSeries(SeriesKindRegister(TextToInt(importFile.field())), 1);
}

// Lines with an object code are ignored: the line of the account itself includes their amounts.
void ReadOpeningBalances() {
  AmountsByAccount balances;
  while (importFile.nextRecord()) {
    Str<10> account;
    Str2Field(&account, ftCode, account.capacity, importFile.field());
    if (TranslatesCodes()) account = TranslatedCode(account);
    if (!account.empty() && importFile.field().empty())
      balances[account.str()] += M4ValRound(TextToM4Val(importFile.field()), 2);
  }
  const tLongDate first = YearOfFile().first;
  if (first.empty())
    return TellAtImportEnd(msg::OutsideFiscalYearsNotImported, GetLangText(texts::AccountingFiles::OpeningBalances));
  IncomingLedger().storeAmounts(DateAddDays(first, -1), GetLangText(texts::AccountingFiles::OpeningBalances), balances);
}

// ---- simulations --------------------------------------------------------------------------------------------------------
// In some old files, simulations (drafts of transactions) are among the real transactions. They are recognised by their
// numbers: these files also have the number series of transactions and of simulations.

void OlderSections::readSeriesOfLedger() {
  hasLedgerSeries_ = true;
  ReadNumberSeries();
}

bool OlderSections::storeAsSimulation(const void *record) {
  const auto &transaction = *static_cast<const TransactionVc *>(record);
  // Whether the transaction's number is in a number series of the register. If the register has no series, every
  // number is accepted.
  const auto isOf = [&](Register number) {
    return IsNumberInSeries(number, transaction.Number, transaction.TransDate);
  };
  const bool hasSeries = !NumberSeriesOf(SimulationVc::number).empty();
  if (transaction.SourceType > LastFiscalYearHandle || isOf(TransactionVc::number) || !hasSeries ||
      !isOf(SimulationVc::number))
    return false;

  Record<SimulationVc> simulation;
  simulation->SerNr = transaction.Number;
  simulation->TransDate = transaction.TransDate;
  simulation->Comment = transaction.TransText;
  simulation->Reference = transaction.Reference;
  for (const AccountEntry &entry : EntriesOf(transaction)) {
    MakeMissingAccount(entry.account, entry.text);
    AddRow(*simulation, {.Account = entry.account,
                         .Objects = entry.objects,
                         .RowText = entry.text,
                         .Debit = entry.debit,
                         .Credit = entry.credit});
  }
  StoreImportedRecord(SimulationVc::number, simulation.buffer(), {});
  return true;
}

// Export 148: the books of a year as a SIE file. It always has the balances of the accounts. The user can choose to
// have more in it: the amounts of each month, a list of the cost centres and projects, or all transactions.
#include "blocks/CompanyBlock.h"
#include "database/records/records.h"
#include "database/records/session.h"
#include "definitions/language.h"
#include "exchange/months.h"
#include "exchange/sie/betweenyears.h"
#include "exchange/sie/door.h"
#include "exchange/sie/lines.h"
#include "exchange/text/fieldlines.h"
#include "exchange/text/fixedwidth.h"
#include "ledger/books/balances.h"
#include "ledger/books/objects.h"
#include "ledger/money/homecurrency.h"
#include "output/textfile.h"
#include "registers/AccountVc.h"
#include "registers/ObjTypeVc.h"
#include "registers/ObjectVc.h"
#include "texts/AccountingFiles.h"
#include "texts/Program.h"
#include "values/AccountKind.h"

#include <functional>
#include <map>

namespace {

struct Year {
  int index; // 0: the year of the file, -1: the year before
  DateRange dates;
};

// If `months` covers exactly one fiscal year, returns the dates of that year, otherwise an empty range.
DateRange FiscalYearOf(const DateRange &months) {
  const DateRange year = GetFiscalYearDates(months.last);
  // The first fiscal year of a company may begin on any day, so only the month of that day is compared.
  const bool isWhole = !year.first.empty() && MonthOf(year.first).first == months.first && year.last == months.last;
  return isWhole ? year : DateRange();
}

// Returns the previous year, and the year that the user has chosen: a SIE file has figures of both. If the user has
// chosen only some months, the previous year has only the same months.
std::array<Year, 2> YearsOf(const RcVc &spec) {
  const DateRange period = ClosedPeriodOf(spec);
  const DateRange year = {MonthOf(period.first).first, MonthOf(period.last).last};
  if (const DateRange whole = FiscalYearOf(year); !whole.first.empty()) {
    const tLongDate dayBefore = DateAddDays(whole.first, -1);
    const DateRange before = GetFiscalYearDates(dayBefore);
    return {Year{-1, before.first.empty() ? DateRange{DateAddMonths(whole.first, -12), dayBefore} : before},
            Year{0, whole}};
  }
  const tLongDate endBefore = MonthOf(DateAddMonths(MonthOf(year.last).first, -12)).last;
  return {Year{-1, {DateAddMonths(year.first, -12), std::min(endBefore, DateAddDays(year.first, -1))}}, Year{0, year}};
}

// ---- the company and its accounts -------------------------------------------------------------------------------------

void WriteHead(const RcVc &spec, int type, const std::array<Year, 2> &years) {
  const auto &company = Settings<CompanyBlock>();
  const std::string street = StreetOf(company);
  constexpr std::size_t most = longestCompanyText;

  SieLine("#FLAGGA").number(0).write();
  SieLine("#PROGRAM").text(GetLangText(texts::Program::Name)).text(GetLangText(texts::Program::Version)).write();
  SieLine("#FORMAT").word("PC8").write();
  SieLine("#GEN").date(Today()).word(CurrentSession().user).write();
  SieLine("#SIETYP").number(type).write();
  SieLine("#PROSA").text(spec.SelText1, 50).write();
  SieLine("#ORGNR").word(PStrRemoveSpaces(company.OrgNr)).number(1).number(1).write();
  SieLine("#ADRESS").text("").text(street, most).text(company.Addr3, most).text(company.Phone, most).write();
  SieLine("#FNAMN").text(company.Name, most).write();
  for (const Year &year : {years[1], years[0]})
    SieLine("#RAR").number(year.index).date(year.dates.first).date(year.dates.last).write();
  // Without this line, amounts in a SIE file are in kronor.
  if (const std::string_view currency = HomeCurrency(); !currency.empty() && currency != "SEK")
    SieLine("#VALUTA").word(currency).write();
}

void WriteChart(const std::vector<AccountVc> &accounts) {
  // The index is the AccountKind. SIE has the same letter for debts and equity.
  constexpr std::string_view letters = "TSSIK";
  for (const AccountVc &account : accounts)
    SieLine("#KONTO").word(account.AccNumber).text(account.Comment, longestAccountName).write();
  for (const AccountVc &account : accounts) {
    SieLine line("#KTYP");
    line.word(account.AccNumber);
    if (account.AccType >= 0 && account.AccType < std::ssize(letters)) line.word(letters.substr(account.AccType, 1));
    line.write();
  }
}

// ---- balances ---------------------------------------------------------------------------------------------------------

void WriteMonths(const std::vector<AccountVc> &accounts, const std::array<Year, 2> &years,
                 const MovedBetweenYears &between) {
  for (const AccountVc &account : accounts) {
    if (PollUserBreak()) return;
    const AccountSums sums({.account = account.AccNumber});
    for (const Year &year : years) {
      const std::vector<DateRange> months = MonthsOf(year.dates);
      for (auto month = months.rbegin(); month != months.rend(); ++month) {
        m4val moved = sums.between(month->first, month->last).net();
        for (const tLongDate &day : {year.dates.first, year.dates.last})
          if (DateInRange(day, month->first, month->last)) moved -= between.on(day, account.AccNumber);
        if (moved.isZero()) continue;
        SieLine line("#PSALDO");
        line.number(year.index).word(DateToYYYYMMDD(month->last).view().substr(0, 6)).word(account.AccNumber);
        line.word("{").word("}").amount(moved).write();
      }
    }
  }
}

void WriteBalances(const std::vector<AccountVc> &accounts, const std::array<Year, 2> &years,
                   const MovedBetweenYears &between) {
  using MovedOn = std::function<m4val(const tLongDate &day)>;
  constexpr struct {
    std::string_view label;
    bool ofResults;
    m4val (*sum)(const AccountSums &, const DateRange &, const MovedOn &);
  } figures[] = {
      {"#IB", false,
       [](const AccountSums &sums, const DateRange &year, const MovedOn &movedOn) {
         return sums.before(year.first).net() + movedOn(year.first);
       }},
      {"#UB", false,
       [](const AccountSums &sums, const DateRange &year, const MovedOn &movedOn) {
         return sums.upTo(year.last).net() - movedOn(year.last);
       }},
      {"#RES", true,
       [](const AccountSums &sums, const DateRange &year, const MovedOn &) {
         return sums.between(year.first, year.last).net();
       }},
  };
  for (const auto &figure : figures)
    for (const AccountVc &account : accounts) {
      if (PollUserBreak()) return;
      if ((account.AccType >= AccountKind::income) != figure.ofResults) continue;
      const AccountSums sums({.account = account.AccNumber});
      const MovedOn movedOn = [&](const tLongDate &day) { return between.on(day, account.AccNumber); };
      for (const Year &year : years)
        if (const m4val amount = figure.sum(sums, year.dates, movedOn); !amount.isZero())
          SieLine(figure.label).number(year.index).word(account.AccNumber).amount(amount).write();
    }
}

// ---- objects ----------------------------------------------------------------------------------------------------------

using DimensionsOfObjects = std::map<std::string, int, std::less<>>;

// Writes all objects, such as cost centres, and their types, which SIE calls dimensions.
DimensionsOfObjects WriteObjects() {
  std::map<std::string, int> ofTypes;
  int next = firstFreeDimension;
  const auto declare = [&](const Str<5> &type, std::string_view name) {
    if (ofTypes.contains(type.str())) return;
    // SIE has fixed numbers for some dimensions, such as 6 for projects. So a type with the code "6" gets the number 6.
    const int number = type.size() <= 2 ? ParseDigits(type).value_or(0) : 0;
    const int dimension = ofTypes[type.str()] = number >= 1 && number < firstFreeDimension ? number : next++;
    SieLine("#DIM").number(dimension).text(name).write();
  };
  for (auto &type : Walk<ObjTypeVc>().breakable()) declare(type->Code, type->Name);
  for (auto &object : Walk<ObjectVc>().breakable())
    declare(object->OTCode, GetLangText(texts::AccountingFiles::ObjectsWithoutType));

  DimensionsOfObjects ofObjects;
  for (auto &object : Walk<ObjectVc>().breakable()) {
    const int dimension = ofObjects[object->Code.str()] = ofTypes[object->OTCode.str()];
    SieLine("#OBJEKT").number(dimension).text(object->Code).text(object->Name).write();
  }
  return ofObjects;
}

// ---- transactions -----------------------------------------------------------------------------------------------------

// Writes the vouchers, with a series for each kind of document.
class Vouchers {
public:
  Vouchers(const DateRange &year, DimensionsOfObjects dimensions, const MovedBetweenYears &between)
      : year_(year), dimensions_(std::move(dimensions)), between_(between) {}

  template <class T> void writeAll() {
    for (auto &record : Walk<T>().breakable()) {
      const LedgerSource source = SourceOf(*record);
      if (source.simulated || !IsBookedItself(*record) || !DateInRange(source.date, year_.first, year_.last)) continue;
      if constexpr (std::is_same_v<T, AccAmountVc>)
        // Skips the amounts of single cost centres or projects: the amounts of the whole account include them.
        if (between_.has(*record) || !record->Objects.empty()) continue;
      begin(source);
      writeRows(source, *record);
      writeBrace("}");
    }
  }

private:
  void begin(const LedgerSource &source) {
    const std::pair kind(source.record, source.sourceType);
    series_ += std::exchange(kind_, kind) != kind;
    SieLine line("#VER");
    line.text(IntToText(series_)).text(IntToText(source.number)).date(source.date);
    line.text(WithVoucherName(source.text, source.reference)).write();
    writeBrace("{");
    ShowExported(source.number);
  }
  static void writeBrace(std::string_view brace) {
    RepFileField(brace);
    RepEndFileLine();
  }

  void writeRows(const LedgerSource &source, const TransactionVc &transaction) const {
    for (const TransactionVc::Row &row : RowsOf(transaction))
      if (Counts(row)) writeRow(source, EntryOf(row), row.Qty);
  }
  void writeRows(const LedgerSource &source, const auto &record) const {
    for (const AccountEntry &entry : EntriesOf(record)) writeRow(source, entry, {});
  }

  void writeRow(const LedgerSource &source, const AccountEntry &entry, const m4val &quantity) const {
    if (entry.account.empty()) return;
    SieLine line("#TRANS");
    line.indented().word(entry.account).word("{");
    for (const Str<20> &object : ObjectsIn(entry.objects))
      if (const auto found = dimensions_.find(object.view()); found != dimensions_.end())
        line.text(IntToText(found->second)).text(object);
    line.word("}").amount(entry.net()).date(source.date).text(entry.text);
    if (!quantity.isZero()) line.quantity(quantity);
    line.write();
  }

  const DateRange year_;
  const DimensionsOfObjects dimensions_;
  const MovedBetweenYears &between_;
  std::pair<Register, std::int16_t> kind_;
  int series_ = 0;
};

} // namespace

void ExportSie(const RcVc &spec) {
  convertFileCodes = true;
  const int type = std::clamp<int>(spec.RepVariant, 1, 4);
  const std::array<Year, 2> years = YearsOf(spec);
  const MovedBetweenYears between;
  std::vector<AccountVc> accounts;
  for (auto &account : Walk<AccountVc>().within(SplitRange(spec.SelText5))) accounts.push_back(*account);

  WriteHead(spec, type, years);
  WriteChart(accounts);
  if (type == 2 || type == 3) SieLine("#OMFATTN").date(years[1].dates.last).write();
  if (type == 2) WriteMonths(accounts, years, between);
  if (type == 3) WriteObjects();
  if (type == 4) {
    Vouchers vouchers(years[1].dates, WriteObjects(), between);
    vouchers.writeAll<TransactionVc>();
    // Pay slips and account amounts are in the balances. So they have to be among the vouchers, too.
    vouchers.writeAll<PaySlipVc>();
    vouchers.writeAll<AccAmountVc>();
  }
  WriteBalances(accounts, years, between);
}

#include "windows/jobs/specifications.h"

#include "blocks/BankFileBlock.h"
#include "blocks/FiscalYearsBlock.h"
#include "blocks/InterestBlock.h"
#include "blocks/PeriodsBlock.h"
#include "blocks/PlanDelBlock.h"
#include "classes/documents.h"
#include "classes/exports.h"
#include "classes/maintenances.h"
#include "classes/reports.h"
#include "core/characters.h"
#include "database/records/records.h"
#include "output/jobqueue.h"
#include "registers/ObjectVc.h"
#include "values/Country.h"
#include "values/Medium.h"
#include "values/PlannedDeliveryKind.h"
#include "windows/records/fields.h"

#include <algorithm>

// ---- periods ----------------------------------------------------------------------------------------------------------

namespace {

str255 RangeText(const tLongDate &from, const tLongDate &to) {
  if (from.empty() && to.empty()) return {};
  return str255(DateToText(from).str() + ":" + DateToText(to).str());
}

// The last one that holds the day, null when none does.
const FiscalYearsBlock *FiscalYearOf(const tLongDate &date) {
  const FiscalYearsBlock *found = nullptr;
  for (const FiscalYearsBlock &year : SettingsRows<FiscalYearsBlock>())
    if (year.StartDate <= date && date <= year.EndDate) found = &year;
  return found;
}

} // namespace

int SpecificationOf(const JobEntry &job) {
  if (job.specification != ExpBankFileClass) return job.specification;
  switch (GetCountryCode()) {
  case Country::sweden: return ExpBankFileSwedenClass;
  case Country::finland: return ExpBankFileFinlandClass;
  case Country::estonia: return ExpBankFileEstoniaClass;
  default: return ExpBankFileClass;
  }
}

RcVc ProposedSpecification(const JobEntry &job, int medium) {
  RcVc specification;
  specification.Media = static_cast<std::int16_t>(medium);
  specification.rn = job.number;
  specification.SelItem = -1;
  specification.critcl = static_cast<std::int16_t>(SpecificationOf(job));
  InitReportSpec(specification, specification.critcl);
  return specification;
}

str255 DefaultPeriodText() {
  if (const auto periods = SettingsRows<PeriodsBlock>(); !periods.empty())
    return RangeText(periods[0].StartDate, periods[0].EndDate);
  const FiscalYearsBlock *year = FiscalYearOf(Today());
  if (const auto years = SettingsRows<FiscalYearsBlock>(); !year && !years.empty()) year = &years[0];
  return year ? RangeText(year->StartDate, year->EndDate) : str255();
}

str255 GetPeriodDates(std::string_view typed, tLongDate &from, tLongDate &to) {
  const auto periods = SettingsRows<PeriodsBlock>();
  const auto period = std::ranges::find_if(
      periods, [&](const PeriodsBlock &each) { return !typed.empty() && PStrCompare(each.Code, typed) == 0; });
  if (period != periods.end()) {
    from = period->StartDate;
    to = period->EndDate;
  } else {
    const TextRange range = SplitRange(typed);
    if (!range.from.empty()) from = TextToDate(range.from);
    if (!range.to.empty()) to = TextToDate(range.to);
  }
  return RangeText(from, to);
}

// ---- defaults -----------------------------------------------------------------------------------------------------------

namespace {

using Spec = RcVc;

struct Option {
  std::int16_t Spec::*field;
  std::int16_t value;

  Option(std::int16_t Spec::*field, std::int16_t value = 1) : field(field), value(value) {}
};

struct Defaults {
  std::vector<int> classes;
  std::vector<Option> options;
  void (*others)(Spec &spec) = nullptr;
};

void TakeTitle(Spec &spec) { spec.SelText1 = RepDefaultRangeText(spec.rn); }
void TakeToday(Spec &spec) { spec.SelDate1 = Today(); }

void ForStatements(Spec &spec) {
  if (GetCountryCode() == Country::iceland)
    spec.Opt4 = 1;
  else
    spec.Opt1 = 2, spec.Opt3 = 1;
}

// Interest on what was late in the month before.
void ForInterest(Spec &spec) {
  spec.SelDate2 = Today();
  spec.SelDate2.day = 1;
  spec.SelDate2 = DateAddDays(spec.SelDate2, -1);
  spec.SelDate1 = spec.SelDate2;
  spec.SelDate1.day = 1;
  spec.IntLimit() = 2;
  spec.SetIntPrc(Settings<InterestBlock>().InterestPrc);
  if (GetCountryCode() == Country::iceland) spec.RepVariant = 2;
}

void AccumulateFromYearStart(Spec &spec) {
  if (const FiscalYearsBlock *year = FiscalYearOf(spec.sStartDate)) spec.SelDate2 = year->StartDate;
}

void CompareWithYearBefore(Spec &spec) {
  spec.SelText7 = RangeText(DateAddYears(spec.sStartDate, -1), DateAddYears(spec.sEndDate, -1));
}

void ForFinanceCompany(Spec &spec) {
  if (GetCountryCode() != Country::finland) return;
  const auto &files = Settings<BankFileBlock>();
  spec.SeqStart = files.DaySeq + 1;
  spec.SelText3 = files.RefPrefix;
}

// What is not said here is off.
const std::vector<Defaults> &AllDefaults() {
  static const std::vector<Defaults> all = {
      // sales
      {{PrintInvoiceClass}, {&Spec::Opt2, &Spec::Opt3, &Spec::Opt4, &Spec::Opt5}},
      {{RepInvoiceJournalClass}, {&Spec::Opt3, &Spec::Opt4, &Spec::Opt5, &Spec::Opt6, &Spec::Opt7}},
      {{RepCustOpenClass, RepSuppOpenClass, PrintAssetLabelClass, PrintPayStatementClass}, {&Spec::RepVariant}},
      {{PrintCustLabelClass}, {&Spec::RepVariant, &Spec::Opt2}},
      {{RepPaySlipsClass, RepPaySlips2Class, ExpPaySlipsClass, JobPaySlipsClass, JobPostPaySlipsClass},
       {},
       [](Spec &spec) { spec.sStartDate = Today(); }}, // the pay day
      {{PrintCustomerClass}, {}, [](Spec &spec) { spec.SerFrom = 1; }}, // copies
      {{RepReceiptJournalClass, RepGoodsInClass, RepDeliveriesClass, RepDelivValueClass, RepActCustClass,
        RepActPersonClass, RepSalesJournalClass},
       {&Spec::Opt2, &Spec::Opt3}},
      {{RepStatementClass}, {{&Spec::Opt1, 2}, &Spec::Opt2, &Spec::Opt5}},
      {{PrintStatementClass}, {&Spec::Opt2, &Spec::Opt5}, ForStatements},
      {{PrintReminderClass, JobClearBudgetClass, JobClearRevClass}, {&Spec::Opt2}},
      {{RepPriceListClass, RepSuppLedgerClass, RepPersLedgerClass, RepCustSalesClass}, {&Spec::Opt3}},
      {{RepCustLedgerClass}, {&Spec::RepVariant, &Spec::Opt3}},
      {{JobInterestClass}, {&Spec::Opt2}, ForInterest},
      {{RepTwoPeriodsClass}, {}, CompareWithYearBefore},
      {{RepSalesVATClass, RepPurchVATClass}, {&Spec::Opt2, &Spec::Opt4, &Spec::Opt5, &Spec::Opt6, &Spec::Opt7}},
      {{RepJournalsClass}, {&Spec::RepVariant, &Spec::Opt12, &Spec::Opt13, &Spec::Opt14, &Spec::Opt15}},
      {{ExpFinanceClass}, {&Spec::Opt2}, ForFinanceCompany},
      // orders and stock
      {{RepOrderJournalClass}, {&Spec::Opt2, &Spec::Opt3, &Spec::Opt4, &Spec::Opt7, &Spec::Opt8}},
      {{RepOrderStatusClass}, {&Spec::Opt1, &Spec::Opt3, &Spec::Opt4, &Spec::Opt5}},
      {{RepPurchStatusClass}, {&Spec::Opt1, &Spec::Opt3, &Spec::Opt5}},
      {{RepItemTransClass}, {&Spec::Opt2, &Spec::Opt3, &Spec::Opt4, &Spec::Opt5, &Spec::Opt6, &Spec::Opt7}},
      {{RepStockClass}, {&Spec::Opt3}},
      {{PrintItemLabelClass}, {{&Spec::RepVariant, 2}}},
      {{ExpOrdersClass}, {&Spec::Opt3, &Spec::Opt6}},
      // purchases and persons
      {{RepSuppPayJournalClass, RepPersPayClass}, {&Spec::Opt2, &Spec::Opt3, &Spec::Opt4}},
      {{RepPurchJournalClass, RepExpensesClass}, {&Spec::Opt2, &Spec::Opt3, &Spec::Opt4, &Spec::Opt5, &Spec::Opt6}},
      // ledger
      {{RepGeneralLedgerClass}, {}, [](Spec &spec) { spec.Opt2 = GetCountryCode() == Country::iceland; }},
      {{RepBalanceSheetClass}, {}, TakeTitle},
      {{RepIncomeClass}, {&Spec::Opt2}, TakeTitle},
      {{RepLedgerSetupClass},
       {&Spec::Opt2, &Spec::Opt3, &Spec::Opt4, &Spec::Opt5, &Spec::Opt6, &Spec::Opt7, &Spec::Opt10}},
      {{RepAccBalanceClass}, {&Spec::Opt10}, AccumulateFromYearStart},
      {{RepExchRatesClass}, {}, TakeToday},
      {{RepObjectResultClass}, {&Spec::Opt6}},
      {{RepPostJournalClass}, {&Spec::RepVariant, {&Spec::Opt1, 5}}},
      {{RepCashFlowClass}, {&Spec::Opt11, &Spec::Opt12, &Spec::Opt13}},
      {{ExpSIEClass}, {{&Spec::RepVariant, 4}}},
      {{ExpByDateClass}, {&Spec::OKmode}},
      // projects
      {{PrintProjectClass}, {{&Spec::Opt31, 0}}},
      {{RepProjValueClass}, {&Spec::Opt1, &Spec::Opt2}},
      {{RepProjResultClass, RepProjMarginsClass}, {&Spec::Opt20}},
      {{RepProjMarginClass}, {&Spec::Opt1}},
      {{RepProjectsClass}, {&Spec::RepVariant, &Spec::Opt20}},
      {{RepProjPurchClass}, {&Spec::Opt2, &Spec::Opt3, &Spec::Opt4, &Spec::Opt5}},
      {{RepWorkToInvClass}, {&Spec::Opt2, &Spec::Opt4, &Spec::Opt7}, TakeToday},
  };
  return all;
}

// All but what is run, and where it was asked for.
void Empty(Spec &spec) {
  Spec empty;
  for (const auto field : {&Spec::Media, &Spec::NavKind, &Spec::AskPrinter, &Spec::rn, &Spec::Custf, &Spec::JobDf,
                           &Spec::RsMode, &Spec::Running, &Spec::critcl, &Spec::OKmode, &Spec::ExportJobMark})
    empty.*field = spec.*field;
  empty.FindText = spec.FindText;
  empty.SelItem = spec.SelItem;
  for (const auto field : {&Spec::SerFrom, &Spec::SerTo, &Spec::SeqStart, &Spec::SeqEnd}) empty.*field = -1;
  for (const auto field : {&Spec::RcAmount1, &Spec::RcAmount2, &Spec::RcAmount3, &Spec::RcAmount4, &Spec::RcAmount5})
    empty.*field = m4val::blank();
  spec = empty;
}

} // namespace

void InitReportSpec(Spec &spec, int windowClass) {
  Empty(spec);
  spec.Opt31 = 1;
  spec.Opt129 = GetCountryCode() == Country::finland ? 2 : 1;
  spec.Period2Str = GetPeriodDates(DefaultPeriodText(), spec.sStartDate, spec.sEndDate);
  for (const Defaults &defaults : AllDefaults()) {
    if (std::ranges::find(defaults.classes, windowClass) == defaults.classes.end()) continue;
    for (const Option &option : defaults.options) spec.*option.field = option.value;
    if (defaults.others) defaults.others(spec);
  }
}

// ---- what is typed --------------------------------------------------------------------------------------------------------

namespace {

void ReadPeriod(Window window, Str<31> Spec::*typed, tLongDate &from, tLongDate &to) {
  SetField(window, typed, Str<31>(GetPeriodDates(Shown<Spec>(window).*typed, from, to)));
}

// Statements are for some objects or by an object type.
void KeepOneOf(Window window, FieldRef changed) {
  const Spec &spec = Shown<Spec>(window);
  if (changed == &Spec::SelText4 && !spec.SelText4.empty()) SetField(window, &Spec::SelText6, {});
  if (changed == &Spec::SelText6 && !spec.SelText6.empty()) SetField(window, &Spec::SelText4, {});
}

} // namespace

void SpecificationFieldStored(Window window, FieldRef field) {
  Spec &spec = Shown<Spec>(window);
  if (field == &Spec::Period2Str) ReadPeriod(window, &Spec::Period2Str, spec.sStartDate, spec.sEndDate);
  switch (WindowClassOf(window)) {
  case RepBalanceSheetClass:
  case RepIncomeClass: return KeepOneOf(window, field);
  case RepQuotationClass:
  case RepTwoPeriodsClass:
    if (field == &Spec::SelText7) ReadPeriod(window, &Spec::SelText7, spec.SelDate1, spec.SelDate2);
    return;
  case RepOrderStatusClass:
    if (field == &Spec::SelText7 && Settings<PlanDelBlock>().PlanDelKind == PlannedDeliveryKind::date) {
      tLongDate from, to;
      ReadPeriod(window, &Spec::SelText7, from, to); // the text is what the report compares
    }
  }
}

// ---- the job list -----------------------------------------------------------------------------------------------------------

namespace {

// Of a list of codes and ranges.
std::vector<Str<20>> ObjectsIn(std::string_view selection) {
  std::vector<Str<20>> objects;
  while (!selection.empty()) {
    const std::string_view item = selection.substr(0, selection.find(','));
    selection.remove_prefix(std::min(item.size() + 1, selection.size()));
    const TextRange range = SplitRange(item);
    if (item.find(':') != item.npos)
      for (const auto &object : Walk<ObjectVc>().from(Str<20>(range.from)).to(Str<20>(range.to)))
        objects.push_back(object->Code);
    else if (!item.empty())
      objects.push_back(item);
  }
  return objects;
}

} // namespace

bool MayQueueAsOne(Window window) {
  switch (WindowClassOf(window)) {
  case RepGeneralLedgerClass:
  case RepBalanceSheetClass:
  case RepIncomeClass:
  case RepTrialBalanceClass:
  case RepKeyFiguresClass: break;
  default: return true;
  }
  Spec spec = Shown<Spec>(window);
  const auto objects = ObjectsIn(spec.SelText4);
  for (const Str<20> &object : objects) {
    spec.SelText4 = object;
    if (!QueueReportJob(spec, Medium::printer)) break;
  }
  return objects.empty();
}

#include "modules/assets/depreciation.h"

#include "database/records/ranges.h"
#include "messages/Assets.h"
#include "messages/Common.h"
#include "output/runs.h"
#include "registers/DeprModelVc.h"

#include <algorithm>

namespace {

// The asset's rows sorted by date, without those after its disposal. A row without a date applies from AcqDate on.
std::vector<AssetVc::Row> HistoryOf(const AssetVc &asset) {
  std::vector<AssetVc::Row> rows;
  for (AssetVc::Row row : RowsOf(asset)) {
    if (row.Model1.empty() && row.Model2.empty() && row.NewVal.isBlank() && row.TransDate.empty()) continue;
    if (row.TransDate.empty()) row.TransDate = asset.AcqDate;
    if (!row.TransDate.empty() && (asset.DispDate.empty() || row.TransDate <= asset.DispDate)) rows.push_back(row);
  }
  std::ranges::stable_sort(rows, {}, &AssetVc::Row::TransDate);
  return rows;
}

// Months are counted without MonthIndex(), which begins in 1980: buildings may be older.
int MonthOf(const tLongDate &date) { return date.year * 12 + date.month; }

// Depreciation by declining balance: after every twelve months, the rate applies to the remaining value.
m4val Declined(const m4val &bookValue, const m4val &rate, int months) {
  m4val left = bookValue;
  for (; months > 0; months -= 12) left -= left * std::min(months, 12) * rate / 1200;
  return bookValue - left;
}

// An asset's value, and the depreciation written off so far, at the end of a day.
struct Standing {
  m4val value, writtenOff;
};

// Returns the depreciation from the date of this row until `day` or the next row. Each row can change the asset's value
// or depreciation model.
m4val WrittenOffUnder(const AssetVc::Row &row, const AssetVc::Row *next, const Str<5> &code, const Standing &standing,
                      const tLongDate &day, const DepreciationTerms &terms) {
  const auto model = Find<DeprModelVc>(code);
  // When months are counted, a new value or model on 20 June applies to all of June. So the old `row` ends with May.
  const int months =
      (next ? std::min(MonthOf(day) + 1, MonthOf(next->TransDate)) : MonthOf(day) + 1) - MonthOf(row.TransDate);
  const int days = DateDiffDays(next ? std::min(day, DateAddDays(next->TransDate, -1)) : day, row.TransDate) + 1;
  m4val amount;
  if (model->ModelKind == DepreciationModel::straightLine)
    amount = terms.byDays ? standing.value * days * model->Rate / 36500 : standing.value * months * model->Rate / 1200;
  if (model->ModelKind == DepreciationModel::decliningBalance)
    amount = Declined(standing.value - standing.writtenOff, model->Rate, months);
  return M4ValRound(amount, std::min<int>(model->Decimals, 2));
}

Standing StandingOn(const AssetVc &asset, tLongDate day, const DepreciationTerms &terms) {
  if (day < asset.AcqDate) return {0, 0 + asset.PriorDepr};
  if (IsDisposedOfBy(asset, day)) day = asset.DispDate;
  Standing standing = {0 + asset.AcqVal, 0 + asset.PriorDepr};
  const std::vector<AssetVc::Row> rows = HistoryOf(asset);
  Str<5> model;
  for (std::size_t i = 0; i < rows.size() && rows[i].TransDate <= day; i++) {
    const AssetVc::Row *next = i + 1 < rows.size() ? &rows[i + 1] : nullptr;
    const Str<5> &named = terms.secondModel ? rows[i].Model2 : rows[i].Model1;
    const bool hasValue = !rows[i].NewVal.isBlank();
    if (hasValue) standing.value = rows[i].NewVal;
    // If a row has a new value but no depreciation model, the model of the row before stays in use.
    if (!named.empty() || !hasValue) model = named;
    const m4val more = WrittenOffUnder(rows[i], next, model, standing, day, terms);
    standing.writtenOff = M4ValMin(standing.writtenOff + more, standing.value);
  }
  return standing;
}

} // namespace

bool IsAmong(const AssetVc &asset, const AskedAssets &asked) {
  const auto is = [](std::string_view code, std::string_view wanted) {
    return wanted.empty() || PStrCompare(code, wanted) == 0;
  };
  return !asset.Closed && IsInRange(asset.Code, asked.codes) && is(asset.ATClass, asked.assetClass) &&
         is(asset.EMCode, asked.person) && is(asset.Location, asked.location);
}

void ForAssets(const AskedAssets &asked, const std::function<void(const AssetVc &)> &take) {
  for (auto &asset : Walk<AssetVc>().within(SplitRange(asked.codes)).breakable())
    if (IsAmong(*asset, asked)) take(*asset);
}

AskedAssets AssetsAskedIn(const RcVc &spec) {
  return {.codes = spec.SelText1, .assetClass = spec.SelText3, .person = spec.SelText2, .location = spec.SelText5};
}

std::optional<DepreciationTerms> DepreciationTermsOf(const RcVc &spec) {
  if (!spec.sEndDate.empty() && spec.sStartDate <= spec.sEndDate)
    return DepreciationTerms{spec.sStartDate, spec.sEndDate, spec.Opt2 != 0, spec.Opt83 != 0};
  FailRun(spec.sEndDate.empty() ? msg::PeriodWithoutEnd : msg::StartAfterEnd);
  return {};
}

bool IsForgotten(const AssetVc &asset) {
  const auto saysHow = [](const Str<5> &code) {
    const auto model = Find<DeprModelVc>(code);
    return model && (model->ModelKind == DepreciationModel::none || !model->Rate.isZero());
  };
  return asset.AcqVal > asset.PriorDepr && std::ranges::none_of(HistoryOf(asset), [&](const AssetVc::Row &row) {
           return saysHow(row.Model1) || saysHow(row.Model2);
         });
}

bool IsDisposedOfBy(const AssetVc &asset, const tLongDate &day) {
  return !asset.DispDate.empty() && asset.DispDate <= day;
}
bool IsHeldIn(const AssetVc &asset, const DepreciationTerms &terms) {
  return asset.AcqDate <= terms.last && (asset.DispDate.empty() || asset.DispDate >= terms.first);
}

AssetFigures &AssetFigures::operator+=(const AssetFigures &more) {
  value = {value.start + more.value.start, value.change + more.value.change};
  depreciation = {depreciation.start + more.depreciation.start, depreciation.change + more.depreciation.change};
  return *this;
}

m4val ValueOn(const AssetVc &asset, const tLongDate &day) { return StandingOn(asset, day, {}).value; }

AssetFigures FiguresOf(const AssetVc &asset, const DepreciationTerms &terms) {
  const Standing start = StandingOn(asset, terms.dayBefore(), terms);
  Standing end = StandingOn(asset, terms.last, terms);
  if (IsDisposedOfBy(asset, terms.last)) end.value = end.writtenOff;
  // The depreciation of a period is never negative, even after the asset's value was reduced.
  const m4val before = M4ValMin(start.writtenOff, end.writtenOff);
  return {{start.value, end.value - start.value}, {before, end.writtenOff - before}};
}

// Fixed assets, and what they lose in value.
//
// Each row of an asset holds from its day until the next one begins, with a value and a model. All figures of a period are
// differences of what has been written off up to two days, so one period ends where the next one begins, and no month is
// written off twice.
#pragma once

#include "database/records/records.h"
#include "registers/AssetVc.h"
#include "registers/RcVc.h"
#include "registers/SimulationVc.h"

#include <functional>

// The assets that are not closed, by code. An empty text takes all.
struct AskedAssets {
  std::string_view codes = {}; // a range
  std::string_view assetClass = {}, person = {}, location = {};
};
bool IsAmong(const AssetVc &asset, const AskedAssets &asked);
void ForAssets(const AskedAssets &asked, const std::function<void(const AssetVc &)> &take);
AskedAssets AssetsAskedIn(const RcVc &spec); // as the windows of their reports have the fields

// ---- depreciation ---------------------------------------------------------------------------------------------------

namespace DepreciationModel {
enum Kind { none, straightLine, decliningBalance }; // none is for land
}

struct DepreciationTerms {
  tLongDate first, last;
  bool secondModel = false;
  bool byDays = false; // of a year of 365; else a month counts in full from its first day on

  tLongDate dayBefore() const { return first.empty() ? first : DateAddDays(first, -1); }
};
// Nothing for a period without an end, which the user has been told.
std::optional<DepreciationTerms> DepreciationTermsOf(const RcVc &spec);

bool IsHeldIn(const AssetVc &asset, const DepreciationTerms &terms); // on some day of the period
bool IsDisposedOfBy(const AssetVc &asset, const tLongDate &day);
// It has something left to write off, and no row with a day tells how.
bool IsForgotten(const AssetVc &asset);

// What it was bought for, or has been valued at since. One that was disposed of keeps it, one that is not there yet has 0.
m4val ValueOn(const AssetVc &asset, const tLongDate &day);

struct StartAndChange {
  m4val start, change;

  m4val end() const { return start + change; }
};
struct AssetFigures {
  StartAndChange value; // with the disposal of the asset its book value leaves it
  StartAndChange depreciation;

  StartAndChange bookValue() const { return {value.start - depreciation.start, value.change - depreciation.change}; }
  AssetFigures &operator+=(const AssetFigures &more);
};
AssetFigures FiguresOf(const AssetVc &asset, const DepreciationTerms &terms);

// ---- in the ledger --------------------------------------------------------------------------------------------------

struct DepreciationPostings {
  std::vector<Record<SimulationVc>> simulations; // of today, without numbers
  std::vector<Str<20>> withoutAccounts;          // assets whose class lacks one
  std::vector<Str<20>> forgotten;
};
DepreciationPostings PostingsOfDepreciation(const AskedAssets &asked, const DepreciationTerms &terms);

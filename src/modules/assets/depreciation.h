// Fixed assets and their depreciation.
//
// A row of an asset says from which day on it has another value or another depreciation model. The depreciation of a
// period is calculated as the difference of two totals: up to its end, and up to its beginning. So no month is left out
// or written off twice.
#pragma once

#include "database/records/records.h"
#include "registers/AssetVc.h"
#include "registers/RcVc.h"
#include "registers/SimulationVc.h"

#include <functional>

// The assets that a report or job selects. Closed assets are always left out. An empty field selects all.
struct AskedAssets {
  std::string_view codes = {}; // a range, such as 100:199
  std::string_view assetClass = {}, person = {}, location = {};
};
bool IsAmong(const AssetVc &asset, const AskedAssets &asked);
void ForAssets(const AskedAssets &asked, const std::function<void(const AssetVc &)> &take);
AskedAssets AssetsAskedIn(const RcVc &spec); // the assets that the user chose for a report or job

// ---- depreciation ---------------------------------------------------------------------------------------------------

namespace DepreciationModel {
enum Kind { none, straightLine, decliningBalance }; // none is for land
}

struct DepreciationTerms {
  tLongDate first, last;
  bool secondModel = false;
  bool byDays = false; // counts days, of a year of 365; otherwise a month that has begun counts in full

  tLongDate dayBefore() const { return first.empty() ? first : DateAddDays(first, -1); }
};
// Empty if the period has no end, or ends before it starts. The user then gets an error message.
std::optional<DepreciationTerms> DepreciationTermsOf(const RcVc &spec);

bool IsHeldIn(const AssetVc &asset, const DepreciationTerms &terms); // owned on some day of the period
bool IsDisposedOfBy(const AssetVc &asset, const tLongDate &day);
// Whether the user may have forgotten to choose a depreciation model. For land, he chooses a model of the kind `none`.
bool IsForgotten(const AssetVc &asset);

// The purchase price of the asset or, if it was revalued up to `day`, its new value. Returns 0 before the purchase. A
// disposal does not change the value.
m4val ValueOn(const AssetVc &asset, const tLongDate &day);

struct StartAndChange {
  m4val start, change;

  m4val end() const { return start + change; }
};
struct AssetFigures {
  // After a disposal, `value` is lowered to the depreciation written off so far, so that the book value is 0.
  StartAndChange value;
  StartAndChange depreciation;

  StartAndChange bookValue() const { return {value.start - depreciation.start, value.change - depreciation.change}; }
  AssetFigures &operator+=(const AssetFigures &more);
};
AssetFigures FiguresOf(const AssetVc &asset, const DepreciationTerms &terms);

// ---- in the ledger --------------------------------------------------------------------------------------------------

struct DepreciationPostings {
  std::vector<Record<SimulationVc>> simulations; // draft transactions for the ledger, not stored yet
  std::vector<Str<20>> withoutAccounts;          // assets whose class lacks an account for depreciation
  std::vector<Str<20>> forgotten;
};
DepreciationPostings PostingsOfDepreciation(const AskedAssets &asked, const DepreciationTerms &terms);

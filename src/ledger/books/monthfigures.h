// Statistics by month, such as what a customer has bought and paid. A record stores them in its field Cells.
//
// A structure has an amount for each figure, and its function CellsOf tells the order in which they are stored:
//
//   constexpr auto CellsOf(const ItemFigures &) { return std::array{&ItemFigures::quantity, &ItemFigures::sales}; }
//
//   AddFigures<ItemStatVc>(ItemFigures{.quantity = 2, .sales = 100}, invoice.TransDate, row.ArtCode);
#pragma once

#include "core/characters.h"
#include "database/records/imports.h"
#include "database/records/records.h"
#include "database/records/takenfromfile.h"
#include "ledger/books/monthtotals.h"
#include "ledger/records/periods.h"

#include <algorithm>
#include <array>
#include <string>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

// The sums over all months from the first date to the last.
template <class Figures> Figures FiguresBetween(Handle cells, const tLongDate &first, const tLongDate &last) {
  Figures figures;
  const MonthTotals totals(cells, CellsOf(figures).size());
  for (int kind = 0; const auto cell : CellsOf(figures))
    figures.*cell = totals.between(kind++, MonthIndex(first), MonthIndex(last));
  return figures;
}

// Returns an empty record for these codes. To get the stored record if there is one, call StatisticsOf.
template <class T, class... Codes> Record<T> NewStatisticsOf(const Codes &...codes) {
  Record<T> statistics;
  SetKeyFields(*statistics, T::By::main, codes...);
  statistics->Cells = M4NewHandle(0);
  return statistics;
}
template <class T, class... Codes> Record<T> StatisticsOf(const Codes &...codes) {
  auto statistics = Find<T>(codes...);
  return statistics ? std::move(statistics) : NewStatisticsOf<T>(codes...);
}

template <class Figures> struct FiguresOfMonth {
  int month;
  Figures figures;
};

// Adds the figures to the record and stores it. `months` must be in ascending order.
template <class T, class Figures>
void AddMonths(Record<T> &statistics, std::span<const FiguresOfMonth<Figures>> months) {
  MonthTotals totals(statistics->Cells, CellsOf(Figures()).size());
  std::vector<MonthAmount> amounts(months.size());
  for (int kind = 0; const auto cell : CellsOf(Figures())) {
    std::ranges::transform(months, amounts.begin(), [cell](const auto &of) {
      return MonthAmount{of.month, of.figures.*cell};
    });
    totals.add(kind++, amounts);
  }
  StoreRecord(statistics);
}

// Collects figures in memory while an import runs, as many of its documents change the same record. They are stored
// once at the end of the import, or earlier when they belong to more than 50,000 records.
template <class T, class Figures, class... Codes>
void AddAtImportEnd(const Figures &figures, int month, const Codes &...codes) {
  constexpr std::size_t most = 50'000;
  struct Kept {
    std::array<std::string, sizeof...(Codes)> codes;
    std::vector<FiguresOfMonth<Figures>> months;
  };
  static std::unordered_map<std::string, Kept> kept;
  const auto store = [] {
    if (IsTakenFromFile(T::number)) return kept.clear();
    const bool mayExist = CountRecords(T::number) > 0; // false: there is nothing to search for
    std::vector<Kept> all;
    for (auto &[key, sums] : std::exchange(kept, {})) all.push_back(std::move(sums));
    std::ranges::sort(all, {}, &Kept::codes);
    for (Kept &sums : all) {
      std::ranges::sort(sums.months, {}, &FiguresOfMonth<Figures>::month);
      auto statistics = std::apply(
          [&](const auto &...codes) { return mayExist ? StatisticsOf<T>(codes...) : NewStatisticsOf<T>(codes...); },
          sums.codes);
      AddMonths<T, Figures>(statistics, sums.months);
    }
  };
  // Codes are not case-sensitive: `a1` and `A1` get the same key.
  std::string key;
  const auto add = [&key](std::string_view code) {
    for (const char letter : code) key += static_cast<char>(characters.order[static_cast<std::uint8_t>(letter)]);
    key += '\0';
  };
  (add(codes), ...);
  if (kept.empty()) AtImportEnd(store);
  if (kept.size() == most && !kept.contains(key)) store();
  const auto [found, isFirst] = kept.try_emplace(std::move(key));
  auto &months = found->second.months;
  if (isFirst) found->second.codes = {std::string(std::string_view(codes))...};
  // Searched from the end, because documents are mostly imported in the order of their dates.
  const auto last = std::find_if(months.rbegin(), months.rend(), [month](const auto &of) { return of.month == month; });
  if (last == months.rend())
    months.push_back({month, figures});
  else
    for (const auto cell : CellsOf(figures)) last->figures.*cell += figures.*cell;
}

// Adds the figures to the month of the date. Does nothing without a date.
template <class T, class Figures, class... Codes>
void AddFigures(const Figures &figures, const tLongDate &date, const Codes &...codes) {
  if (date.empty()) return;
  const int month = MonthOfFigures(date);
  if (textImportRuns) return AddAtImportEnd<T>(figures, month, codes...);
  auto statistics = StatisticsOf<T>(codes...);
  const FiguresOfMonth<Figures> only{month, figures};
  AddMonths<T, Figures>(statistics, {&only, 1});
}

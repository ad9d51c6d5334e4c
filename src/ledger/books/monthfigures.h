// Statistics: figures that a record keeps by month in its Cells, such as what a customer has bought and paid.
//
// The figures are a structure of amounts, and a function beside it tells the order in which they are stored:
//
//   constexpr auto CellsOf(const ItemFigures &) { return std::array{&ItemFigures::quantity, &ItemFigures::sales}; }
//
//   AddFigures<ItemStatVc>(ItemFigures{.quantity = 2, .sales = 100}, invoice.TransDate, row.ArtCode);
#pragma once

#include "database/records/imports.h"
#include "database/records/records.h"
#include "ledger/books/monthtotals.h"
#include "ledger/records/periods.h"

#include <array>
#include <map>

// Of the months from the first date to the last.
template <class Figures> Figures FiguresBetween(Handle cells, const tLongDate &first, const tLongDate &last) {
  Figures figures;
  const MonthTotals totals(cells, CellsOf(figures).size());
  for (int kind = 0; const auto cell : CellsOf(figures))
    figures.*cell = totals.between(kind++, MonthIndex(first), MonthIndex(last));
  return figures;
}

// The record that has the codes as its main key; a new one when it is the first time.
template <class T, class... Codes> Record<T> StatisticsOf(const Codes &...codes) {
  auto statistics = Find<T>(codes...);
  if (!statistics) {
    SetKeyFields(*statistics, T::By::main, codes...);
    statistics->Cells = M4NewHandle(0);
  }
  return statistics;
}

// An import adds to the same records again and again, and nothing in it reads them: they are stored at its end, or when
// there are many.
template <class T, class... Codes> Record<T> &KeptForImport(const Codes &...codes) {
  constexpr std::size_t most = 50'000;
  using AsInKeys = decltype([](const std::string &a, const std::string &b) { return PStrCompare(a, b) < 0; });
  static std::map<std::string, Record<T>, AsInKeys> kept;
  const auto store = [] {
    for (auto &[key, statistics] : kept) StoreRecord(statistics);
    kept.clear();
  };
  std::string key;
  ((key += std::string_view(codes), key += '\t'), ...);
  if (const auto found = kept.find(key); found != kept.end()) return found->second;
  if (kept.empty()) AtImportEnd(store);
  if (kept.size() == most) store();
  return kept.emplace(key, StatisticsOf<T>(codes...)).first->second;
}

// In the month of the date; nothing without a date.
template <class T, class Figures, class... Codes>
void AddFigures(const Figures &figures, const tLongDate &date, const Codes &...codes) {
  if (date.empty()) return;
  const auto addTo = [&](Record<T> &statistics) {
    MonthTotals totals(statistics->Cells, CellsOf(figures).size());
    for (int kind = 0; const auto cell : CellsOf(figures)) totals.add(kind++, MonthOfFigures(date), figures.*cell);
  };
  if (textImportRuns) return addTo(KeptForImport<T>(codes...));
  auto statistics = StatisticsOf<T>(codes...);
  addTo(statistics);
  StoreRecord(statistics);
}

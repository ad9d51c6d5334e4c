#include "exchange/backup/statistics.h"

#include "database/records/imports.h"
#include "database/records/records.h"
#include "database/records/takenfromfile.h"
#include "exchange/backup/sections.h"
#include "exchange/import/import.h"
#include "ledger/books/monthtotals.h"
#include "ledger/records/periods.h"
#include "output/writer.h"
#include "registers/CustItemStatVc.h"
#include "registers/CustStatVc.h"
#include "registers/ItemStatVc.h"
#include "registers/SuppStatVc.h"

#include <algorithm>

namespace {

struct Statistics {
  Register number;
  int kinds; // how many amounts `Cells` has for each month
  std::size_t cells;
};
constexpr Statistics all[] = {
    {CustStatVc::number, 5, offsetof(CustStatVc, Cells)},
    {ItemStatVc::number, 3, offsetof(ItemStatVc, Cells)},
    {CustItemStatVc::number, 3, offsetof(CustItemStatVc, Cells)},
    {SuppStatVc::number, 4, offsetof(SuppStatVc, Cells)},
};

const Statistics &Of(Register number) { return *std::ranges::find(all, number, &Statistics::number); }
Handle &CellsOf(const Statistics &kind, void *record) {
  return *reinterpret_cast<Handle *>(static_cast<std::byte *>(record) + kind.cells);
}

const FieldDesc amountField{.type = ftAmount}, dateField{.type = ftDate};

tLongDate FirstDay(int month) {
  return {1, static_cast<std::int16_t>(month % 12 + 1), static_cast<std::int16_t>(1980 + month / 12)};
}

} // namespace

bool IsStatistics(Register number) { return std::ranges::count(all, number, &Statistics::number) > 0; }

void WriteStatistics(SectionFile &file) {
  for (const Statistics &kind : all)
    file.records(kind.number, {}, [&](const void *record) { WriteMonthsOf(kind.number, record); });
}

void WriteMonthsOf(Register number, const void *statistics) {
  const Statistics &kind = Of(number);
  const RecordDesc &desc = DescribeRecord(number);
  const auto *bytes = static_cast<const std::byte *>(statistics);
  const MonthTotals totals(CellsOf(kind, const_cast<void *>(statistics)), kind.kinds);
  for (int month = totals.begin(); month < totals.end(); month++) {
    std::array<m4val, 5> amounts;
    for (int each = 0; each < kind.kinds; each++) amounts[each] = totals.between(each, month, month);
    if (std::ranges::all_of(amounts, &m4val::isZero)) continue;
    for (const KeySegment &code : desc.mainKey()->segments)
      RepFieldValue(FieldToFile(desc.fields[code.field], bytes + code.offset));
    const tLongDate day = FirstDay(month);
    RepFieldValue(FieldToFile(dateField, &day));
    for (int each = 0; each < kind.kinds; each++) RepFieldValue(FieldToFile(amountField, &amounts[each]));
    RepLineFeedOne();
  }
}

void ReadStatistics(Register number, bool stores) {
  const Statistics &kind = Of(number);
  const RecordDesc &desc = DescribeRecord(number);
  const auto &codes = desc.mainKey()->segments;
  if (stores) TakeFromFile(number);
  std::optional<RecordBuffer> record;
  std::vector<std::string> codesOfRecord;
  const auto store = [&] {
    if (Recid id = NoRecord; record && stores) StoreRecord(number, record->get(), false, id);
  };
  while (importFile.nextRecord()) {
    std::vector<std::string> codesHere;
    while (codesHere.size() < codes.size()) codesHere.emplace_back(importFile.field());
    if (!record || codesHere != codesOfRecord) {
      store();
      record.emplace(number);
      codesOfRecord = codesHere;
      for (std::size_t i = 0; i < codes.size(); i++)
        FieldFromFile(desc.fields[codes[i].field], static_cast<std::byte *>(record->get()) + codes[i].offset,
                      codesHere[i]);
    }
    tLongDate day;
    FieldFromFile(dateField, &day, importFile.field());
    MonthTotals totals(CellsOf(kind, record->get()), kind.kinds);
    for (int each = 0; each < kind.kinds; each++) {
      m4val amount;
      FieldFromFile(amountField, &amount, importFile.field());
      if (!day.empty()) totals.add(each, MonthIndex(day), amount);
    }
    ShowImported(codesHere.front());
  }
  store();
}

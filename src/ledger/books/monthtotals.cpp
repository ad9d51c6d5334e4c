#include "ledger/books/monthtotals.h"

#include <algorithm>

int MonthTotals::months() const {
  return std::max(M4GetHandleSize(data_) - static_cast<int>(sizeof(Head)), 0) /
         static_cast<int>(kinds_ * sizeof(m4val));
}
int MonthTotals::firstMonth() const { return static_cast<const Head *>(M4HandleData(data_))->firstMonth; }
m4val *MonthTotals::cells() const {
  return reinterpret_cast<m4val *>(static_cast<std::byte *>(M4HandleData(data_)) + sizeof(Head));
}

m4val MonthTotals::at(int kind, int month) const {
  const int held = months();
  if (held == 0) return 0;
  for (int place = std::min(month - firstMonth(), held - 1); place >= 0; place--)
    if (const m4val &cell = cells()[place * kinds_ + kind]; !cell.isBlank()) return cell;
  return 0;
}

// Makes sure that there are cells for `month`.
void MonthTotals::reach(int month) {
  const int before = months(), first = before ? std::min(firstMonth(), month) : month;
  if (before && first == firstMonth() && month < first + before) return;
  const int earlier = before ? firstMonth() - first : 0;
  const int after = std::max(earlier + before, month - first + 1);
  if (after != before && !M4SetHandleSize(data_, static_cast<int>(sizeof(Head) + after * kinds_ * sizeof(m4val))))
    return;
  *static_cast<Head *>(M4HandleData(data_)) = {static_cast<std::int16_t>(first)};
  m4val *all = cells();
  if (earlier) {
    std::copy_backward(all, all + before * kinds_, all + (earlier + before) * kinds_);
    // The new months come before the first amount, so their totals are 0. If there are no amounts of a kind at all,
    // such as credits, the totals of that kind stay blank.
    for (int cell = 0; cell < earlier * kinds_; cell++)
      all[cell] = all[earlier * kinds_ + cell % kinds_].isBlank() ? m4val::blank() : m4val(0);
  }
  // Months that are added at the end are blank, which means: the same total as in the month before.
  std::fill(all + (earlier + before) * kinds_, all + after * kinds_, m4val::blank());
}

void MonthTotals::add(int kind, int month, const m4val &amount) {
  const MonthAmount only{month, amount};
  add(kind, {&only, 1});
}

void MonthTotals::add(int kind, std::span<const MonthAmount> amounts) {
  if (!data_ && field_) data_ = *field_ = M4NewHandle(0);
  reach(amounts.front().month);
  reach(amounts.back().month);
  const int held = months(), first = held ? firstMonth() : 0, last = amounts.back().month - first;
  // The amount is not added if no memory could be allocated for its month.
  if (last < 0 || last >= held) return;
  m4val *all = cells();
  const auto cell = [&](int month) -> m4val & { return all[month * kinds_ + kind]; };
  if (cell(last).isBlank()) {
    const m4val before = at(kind, amounts.back().month);
    for (int blank = last; blank >= 0 && cell(blank).isBlank(); blank--) cell(blank) = before;
  }
  m4val sum = 0;
  for (int place = amounts.front().month - first; place < held && !cell(place).isBlank(); place++) {
    for (; !amounts.empty() && amounts.front().month - first == place; amounts = amounts.subspan(1))
      sum += amounts.front().amount;
    cell(place) += sum;
  }
}

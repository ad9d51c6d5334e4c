// Running totals by month, as balances and statistics keep them in a Handle of their record.
//
// Each month has a cell for each kind of value (such as debit), with the total from the beginning up to the end of that
// month. So a balance is read from one cell, however long ago it began. Adding an amount changes its month and all
// later ones.
//
//   MonthTotals totals(balance->Cells, 4);
//   totals.add(debit, MonthIndex(date), 100);
//
// In the Handle, bytes 0 and 1 are the first month, bytes 2 and 3 are unused, and then the cells follow month by month.
// A blank cell has the same total as the month before. Cells are blank only after the last month in which an amount of
// that kind was added.
#pragma once

#include "core/handle.h"
#include "core/m4val.h"

#include <span>

struct MonthAmount {
  int month = 0;
  m4val amount;
};

class MonthTotals {
public:
  // `data` may be null: then all totals are 0. For add(), pass the field of the record and not a copy of it: if the
  // field is null, add() creates a Handle and stores it there.
  MonthTotals(Handle &data, int kinds) : data_(data), kinds_(kinds), field_(&data) {}
  MonthTotals(const Handle &data, int kinds) : data_(data), kinds_(kinds) {}

  int begin() const { return months() ? firstMonth() : 0; } // the first stored month
  int end() const { return begin() + months(); }
  m4val at(int kind, int month) const; // total up to the end of the month
  m4val between(int kind, int first, int last) const { return at(kind, last) - at(kind, first - 1); }
  void add(int kind, int month, const m4val &amount);
  void add(int kind, std::span<const MonthAmount> amounts); // in ascending order of months

private:
  struct Head {
    std::int16_t firstMonth = 0, unused = 0;
  };

  int months() const;
  int firstMonth() const;
  m4val *cells() const;
  void reach(int month);

  Handle data_;
  int kinds_;
  Handle *field_ = nullptr;
};

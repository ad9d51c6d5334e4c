// Types text into a field or cell of a window, and then presses Tab, as a user does. The test names the field by its
// member in the record, and a cell by its row and column.
//
//   TypeInto(screen, window, &StockMovVc::FrLocation, "main");
//   TypeInto(screen, window, 0, &StockMovVc::Row::Qty, "10");
#pragma once

#include "support/desktop.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"
#include "windows/window/windowrecord.h"

#include <gtest/gtest.h>

template <class T, class Field>
void TypeInto(TestDesktop &screen, Window window, Field T::*field, std::string_view text) {
  ASSERT_TRUE(FocusField(window, FieldNumber(window, field)));
  screen.type(std::string(text) + "\t");
}

// Types into a cell. If the column is on another tab of the rows, that tab is opened first.
template <class Row, class Field>
void TypeInto(TestDesktop &screen, Window window, int row, Field Row::*column, std::string_view text) {
  const int rows = RowsFieldOffset(WindowClassOf(window));
  FocusErrorPosition(window, {std::int16_t(rows), std::int16_t(row), std::int16_t(OffsetOf(column))});
  ASSERT_TRUE(FieldAt(window, WindowFocusField(window)) == column);
  screen.type(std::string(text) + "\t");
}

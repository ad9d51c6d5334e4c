// Types into the fields and rows of a window by their names, and goes on with Tab as a user does.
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

// On whatever tab the column lies.
template <class Row, class Field>
void TypeInto(TestDesktop &screen, Window window, int row, Field Row::*column, std::string_view text) {
  const int rows = RowsFieldOffset(WindowClassOf(window));
  FocusErrorPosition(window, {std::int16_t(rows), std::int16_t(row), std::int16_t(OffsetOf(column))});
  ASSERT_TRUE(FieldAt(window, WindowFocusField(window)) == column);
  screen.type(std::string(text) + "\t");
}

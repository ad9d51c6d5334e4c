// Which field, cell or control an event is about.
//
//   void InvoiceFieldStored(Window window, InvoiceVc &invoice, FieldRef field, bool changed) {
//     if (field == &InvoiceVc::CustCode && changed) TakeCustomer(window, invoice);
//     if (field == &InvoiceVc::Row::ArtCode) TakeItem(window, RowsOf(invoice)[field.row]);
//   }
#pragma once

#include "database/records/rules.h" // OffsetOf

struct FieldRef {
  // Fields of a window are numbered from 1; the cells of its rows follow, row by row. Controls are numbered from 0.
  int number = 0;
  int offset = -1;         // of its value in the record, or in the row; -1 for none
  int row = -1;            // of a cell, from 0
  bool ofSettings = false; // the rows are a settings block, and each is a record of its own

  bool isCell() const { return row >= 0; }

  template <class T, class Field> friend bool operator==(const FieldRef &ref, Field T::*member) {
    constexpr bool isRow = !requires { T::number; };
    return ref.offset == OffsetOf(member) && ref.isCell() == (isRow || ref.ofSettings);
  }
};

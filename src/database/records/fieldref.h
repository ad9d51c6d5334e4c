// Refers to a field of a record, or to a cell in one of its rows. Functions get a FieldRef to know which field the user
// has typed or clicked:
//
//   void InvoiceTyped(InvoiceVc &invoice, const InvoiceVc &before, FieldRef field) {
//     if (field == &InvoiceVc::CustCode) TakeCustomer(invoice);
//     if (field == &InvoiceVc::Row::ArtCode) TakeItem(invoice, RowsOf(invoice)[field.row]);
//   }
#pragma once

template <class T, class Field> int OffsetOf(Field T::*field) {
  static constexpr T record{};
  return static_cast<int>(reinterpret_cast<const char *>(&(record.*field)) - reinterpret_cast<const char *>(&record));
}

class OpenedRecord;

struct FieldRef {
  // The number of the field in its window: fields count from 1, and the cells of the rows follow, row by row. For a
  // button or another control: its number, from 0.
  int number = 0;
  int offset = -1;                // of the field in the record, or of the cell in its row; -1: none
  int row = -1;                   // of a cell, from 0; -1: a field
  bool ofSettings = false;        // true for a cell in settings, false for a cell in a record
  OpenedRecord *opened = nullptr; // the record as it was opened, and which fields were typed since

  bool isCell() const { return row >= 0; }

  template <class T, class Field> friend bool operator==(const FieldRef &ref, Field T::*member) {
    constexpr bool isRow = !requires { T::number; };
    return ref.offset == OffsetOf(member) && ref.isCell() == (isRow || ref.ofSettings);
  }
};

// The position of a field in every record of a register, or in every row. Unlike FieldRef, it has no row number.
struct FieldPlace {
  template <class T, class Field>
  FieldPlace(Field T::*member) : offset(OffsetOf(member)), inRows(!requires { T::number; }) {}

  int offset;
  bool inRows;

  bool holds(const FieldRef &field) const { return field.offset == offset && field.isCell() == inRows; }
};

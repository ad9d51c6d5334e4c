// A field of a record, or a cell of its rows: what was typed, or what an event of a window is about.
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
  // Fields of a window are numbered from 1; the cells of its rows follow, row by row. Controls are numbered from 0.
  int number = 0;
  int offset = -1;                // of the field in the record, or of the cell in its row; -1: none
  int row = -1;                   // of a cell, from 0; -1: a field
  bool ofSettings = false;        // the cell is in a settings block, whose rows have a type of their own
  OpenedRecord *opened = nullptr; // knows which other fields the user has typed

  bool isCell() const { return row >= 0; }

  template <class T, class Field> friend bool operator==(const FieldRef &ref, Field T::*member) {
    constexpr bool isRow = !requires { T::number; };
    return ref.offset == OffsetOf(member) && ref.isCell() == (isRow || ref.ofSettings);
  }
};

// A field of a register, or a column of its rows, without a particular record or row. For lists of fields.
struct FieldPlace {
  template <class T, class Field>
  FieldPlace(Field T::*member) : offset(OffsetOf(member)), inRows(!requires { T::number; }) {}

  int offset;
  bool inRows;

  bool holds(const FieldRef &field) const { return field.offset == offset && field.isCell() == inRows; }
};

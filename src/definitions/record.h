// Typed records for rule code.
//
//   Record<InvoiceVc> invoice;
//   invoice->CustCode = "ACME";
//   for (InvoiceVc::Row &row : invoice.rows()) total += row.Sum;
//
// T is a structure made from language/: it tells its register (`T::number`) and, when it has any, its rows
// (`T::Row`, and `T::rowsField`, the field that holds them). A Record owns its rows and lets them go at the end of the scope.
#pragma once

#include "definitions/buffers.h"

template <class T> class Record {
public:
  static constexpr Register number = T::number;

  Record() = default;
  Record(const Record &other) { CopyRecordBuffer(number, &other.data_, &data_); }
  Record(Record &&other) noexcept { std::swap(data_, other.data_); }
  Record &operator=(Record other) noexcept {
    std::swap(data_, other.data_);
    return *this;
  }
  ~Record() { FreeRecordRows(number, &data_); }

  T *operator->() { return &data_; }
  const T *operator->() const { return &data_; }
  T &operator*() { return data_; }
  const T &operator*() const { return data_; }
  void *buffer() { return &data_; } // for the calls that take any record
  const void *buffer() const { return &data_; }

  // The rows in place; adding or removing one moves them.
  auto rows() { return RowsOf(data_); }
  auto rows() const { return RowsOf(data_); }
  int rowCount() const { return MatRowCount(number, &data_); }
  template <class Row> void addRow(const Row &row) { MatRowPut(number, &data_, rowCount(), &row); }
  void removeRow(int row) { MatRowDelete(number, &data_, row); }

private:
  T data_{};
};

// The rows of a record that somebody else owns, as rules get it.
template <class T> std::span<typename T::Row> RowsOf(T &record) {
  return HandleItems<typename T::Row>(record.*T::rowsField);
}
template <class T> std::span<const typename T::Row> RowsOf(const T &record) {
  return HandleItems<const typename T::Row>(record.*T::rowsField);
}

// A row as what its kind has over the same bytes: RowAs<TransactionVc::ChangeRow>(row).FirstDate
template <class Kind, class Row> auto &RowAs(Row &row) {
  static_assert(sizeof(Kind) == sizeof(Row));
  if constexpr (std::is_const_v<Row>) return reinterpret_cast<const Kind &>(row);
  else return reinterpret_cast<Kind &>(row);
}

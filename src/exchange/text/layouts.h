// Describes the columns of records in text files. A register needs a layout only if its columns are not simply its
// fields in their order, or if some values are written in another way.
//
//   Layout<ItemGroupVc>{.version = 1, .header = "Code Name / CostAcc StockAcc"},
//
// columns.h explains the notation of `header`. Without a `header`, the columns are all fields in the order in which the
// register has them.
#pragma once

#include "database/records/rules.h"
#include "exchange/text/columns.h"

#include <algorithm>

// The columns of one kind of row. If a register has several kinds, the first column of each row is its kind.
struct RowColumns {
  int kind = 0; // the kind of row that has these columns; 0: all kinds that are not listed
  std::string_view columns;
};

// The fields of a record that had a text in the file. The value 0 alone does not tell whether a field was sent or left
// out.
class SentFields {
public:
  explicit SentFields(const ImportReader &file) : fields_(file.filled), inRows_(file.filledInRows) {}

  bool has(const FieldDesc &field) const { return std::ranges::find(fields_, &field) != fields_.end(); }
  bool has(const FieldDesc &field, int row) const { // row -1: the record itself
    if (row < 0) return has(field);
    const auto place = static_cast<std::size_t>(row);
    // Rows that were not read from the file, but added by the program, may have no entry in `inRows_`.
    return place < inRows_.size() && std::ranges::count(inRows_[place], &field) > 0;
  }

private:
  const std::vector<const FieldDesc *> &fields_;
  const std::vector<std::vector<const FieldDesc *>> &inRows_;
};

template <class T> struct Layout {
  int version = 0;
  // Whether exports use this layout. Fields that it does not name are added at the end of the line.
  bool current = false;
  std::string_view header;
  std::vector<RowColumns> rows; // none: the record has no rows
  // True: the kind of a row is in its second column, after an empty first column. If the first column is not empty, the
  // row has kind 1.
  bool kindAfterFirst = false;

  // The names of columns that need custom functions (see below). Leave this empty if there is a `header`, which marks
  // such columns with "?".
  std::string_view own;
  // Reads a column with custom code. Returns false to have it read in the standard way.
  bool (*take)(T &record, void *row, std::string_view column, std::string_view text) = nullptr;
  // Writes a column with custom code: returns its text for the file.
  str255 (*give)(const T &record, const void *row, std::string_view column) = nullptr;

  // Called after a record was read, except from a complete backup. Changes values such as "_", which means empty.
  void (*complete)(T &record) = nullptr;
};

struct RecordLayout {
  template <class T>
  RecordLayout(const Layout<T> &layout)
      : number(T::number), version(layout.version), current(layout.current), header(layout.header), rows(layout.rows),
        kindAfterFirst(layout.kindAfterFirst), own(layout.own), complete(OnBuffers(layout.complete)) {
    if (layout.take)
      take = [take = layout.take](void *record, void *row, std::string_view column, std::string_view text) {
        return take(*static_cast<T *>(record), row, column, text);
      };
    if (layout.give)
      give = [give = layout.give](const void *record, const void *row, std::string_view column) {
        return give(*static_cast<const T *>(record), row, column);
      };
  }

  Register number;
  int version;
  bool current;
  std::string_view header;
  std::vector<RowColumns> rows;
  bool kindAfterFirst;
  std::string_view own;
  std::function<bool(void *record, void *row, std::string_view column, std::string_view text)> take;
  std::function<str255(const void *record, const void *row, std::string_view column)> give;
  std::function<void(void *record)> complete;
};

// The register's layout with this version number, or else its current layout, or else null.
const RecordLayout *FindLayout(Register number, int version);
const RecordLayout *CurrentLayout(Register number);

std::span<const RecordLayout> SalesLayouts();
std::span<const RecordLayout> PurchaseLayouts();
std::span<const RecordLayout> LedgerLayouts();
std::span<const RecordLayout> OtherLayouts();

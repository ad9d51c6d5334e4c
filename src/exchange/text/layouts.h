// Layouts for sections of text files whose fields are not in the order of the register's description, or whose texts
// leave something out that has to be filled in.
//
//   Layout<ItemGroupVc>{.version = 1, .header = "Code Name / CostAcc StockAcc"},
//
// columns.h explains the notation. A layout without `header` has the fields in the order of the description, and only
// adds functions.
#pragma once

#include "database/records/rules.h"
#include "exchange/text/columns.h"

#include <algorithm>

// The columns of one kind of row. If a register has several kinds, the first column of each row is its kind.
struct RowColumns {
  int kind = 0; // 0: all kinds without columns of their own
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
    return place < inRows_.size() && std::ranges::count(inRows_[place], &field) > 0; // a layout may have added this row
  }

private:
  const std::vector<const FieldDesc *> &fields_;
  const std::vector<std::vector<const FieldDesc *>> &inRows_;
};

template <class T> struct Layout {
  int version = 0;
  bool current = false; // today's layout: also used for writing, which adds all other fields at the end of the line
  std::string_view header;
  std::vector<RowColumns> rows; // none: the record has no rows
  // The first column of a row is the first field of kind 1, such as the account. If it is empty, the second column is
  // the kind.
  bool kindAfterFirst = false;

  // For a layout without `header`: the names of the columns that `take` and `give` handle. In a `header`, these columns
  // are marked with "?".
  std::string_view own;
  // `take` reads a column, and `give` returns its text. If `take` returns false or `give` is missing, the column is
  // read or written like any other.
  bool (*take)(T &record, void *row, std::string_view column, std::string_view text) = nullptr;
  str255 (*give)(const T &record, const void *row, std::string_view column) = nullptr;

  // Translates values that the file writes in another way, such as `_` for no variant. After it, the rules of the
  // register (`typed`) fill in what people and other programs leave out. Not called if the file has all fields
  // (`hasAllFields`). Layouts without this function use that of today's layout.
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

// Return null if the fields are in the order of the description. A version without a layout of its own gets today's
// layout.
const RecordLayout *FindLayout(Register number, int version);
const RecordLayout *CurrentLayout(Register number);

// The layouts by subject.
std::span<const RecordLayout> SalesLayouts();
std::span<const RecordLayout> PurchaseLayouts();
std::span<const RecordLayout> LedgerLayouts();
std::span<const RecordLayout> OtherLayouts();

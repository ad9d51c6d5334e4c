// Orders of fields in text files that differ from those of the descriptions, and what a text may leave out.
//
//   Layout<ItemGroupVc>{.version = 1, .header = "Code Name / CostAcc StockAcc"},
//
// columns.h has the notation. A layout without a header only says what is special about the order of the description.
#pragma once

#include "database/records/rules.h"
#include "exchange/text/columns.h"

#include <algorithm>

// With kinds, the first column of a row is its kind.
struct RowColumns {
  int kind = 0; // 0: all others
  std::string_view columns;
};

// The fields of a record that its text has filled. Numbers cannot tell otherwise whether they were left out.
class SentFields {
public:
  explicit SentFields(const ImportReader &file) : fields_(file.filled), inRows_(file.filledInRows) {}

  bool has(const FieldDesc &field) const { return std::ranges::find(fields_, &field) != fields_.end(); }
  bool has(const FieldDesc &field, int row) const { // -1: of the record itself
    if (row < 0) return has(field);
    const auto place = static_cast<std::size_t>(row);
    return place < inRows_.size() && std::ranges::count(inRows_[place], &field) > 0; // columns may have made the row
  }

private:
  const std::vector<const FieldDesc *> &fields_;
  const std::vector<std::vector<const FieldDesc *>> &inRows_;
};

template <class T> struct Layout {
  int version = 0;
  bool current = false; // that of the register's section today: also written, with the fields that it leaves out
  std::string_view header;
  std::vector<RowColumns> rows; // none: nothing but the header
  // Rows of kind 1 begin with their first column. Where that is empty, the kind follows it.
  bool kindAfterFirst = false;

  // Columns that the layout reads and writes itself, in an order as described; others have a "?" in the lists.
  std::string_view own;
  // False: as usual. Without `give` they are written as usual too.
  bool (*take)(T &record, void *row, std::string_view column, std::string_view text) = nullptr;
  str255 (*give)(const T &record, const void *row, std::string_view column) = nullptr;

  // For what a file says in another way; what people and other programs leave out is known to the rules of the register
  // (`typed`), which come after it. Not asked where the file has all fields. That of today's layout serves every layout that
  // has none of its own, also the order of the description.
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

// Null when there is none: the record stands there as it is described. A version that was never there is today's.
const RecordLayout *FindLayout(Register number, int version);
const RecordLayout *CurrentLayout(Register number);

// The layouts by subject.
std::span<const RecordLayout> SalesLayouts();
std::span<const RecordLayout> PurchaseLayouts();
std::span<const RecordLayout> LedgerLayouts();
std::span<const RecordLayout> OtherLayouts();

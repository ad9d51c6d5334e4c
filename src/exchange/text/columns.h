// The columns of a line in a text file, described by the names of their fields.
#pragma once

#include "core/m4val.h"
#include "definitions/descriptions.h"
#include "exchange/text/reader.h"

#include <functional>
#include <span>
#include <string>
#include <vector>

// A column of a line in a text file. It usually contains a field of the record.
struct TextColumn {
  std::string name;
  const FieldDesc *field = nullptr; // null: the column contains no field
  bool own = false;                 // custom functions read and write this column
  std::string whenEmpty;
  // Whether older files may have a single 0 or 1 in place of this column and the next one. Then both fields stay empty.
  bool mayBeFlag = false;
  bool repeats = false; // all columns up to the end of the line are like this one
};
using TextLine = std::vector<TextColumn>;

using FieldFinder = std::function<const FieldDesc *(std::string_view name)>;
// Columns that are marked with "?" in a layout are read and written by these functions. If a TakeText returns false,
// the text is stored in the column's field.
using TakeText = std::function<bool(const TextColumn &column, std::string_view text)>;
using GiveText = std::function<str255(const TextColumn &column)>;

// The notation of layouts: `Code Name / Addr1 - Addr2 Kind=1 ?Mark [CurncyCode ExchRate] Month*`
//   /        begins a new line
//   -        a column that is ignored
//   Kind=1   a column that is read as 1 if it is empty
//   ?Mark    a column that has its own functions for reading and writing
//   Month*   a column that is repeated up to the end of the line
//   [A B]    an empty column, then A and B, which older files may lack (see TextColumn::mayBeFlag)
std::vector<TextLine> ParseColumns(std::string_view columns, const FieldFinder &find);
// Returns the columns of a layout that has only one line, such as `Code Name`. `description` is the description of a
// register, of its rows or of a settings block.
TextLine ParseLine(const auto &description, std::string_view columns) {
  return ParseColumns(columns, [&](std::string_view name) { return description.find(name); }).front();
}
// Which fields are written: `records` leaves out the fields that users do not see (`isInner`), `backup` has all.
enum class TextOf { records, backup };
// Returns a column for each field, in the order of `fields`.
TextLine ColumnsOf(const std::vector<FieldDesc> &fields, TextOf text = TextOf::records);
// Returns a column for each field that has no column in `lines`.
TextLine ColumnsLeft(const std::vector<FieldDesc> &fields, const std::vector<const TextLine *> &lines,
                     TextOf text = TextOf::records);

// Writes fields on a line of the export.
class LineWriter {
public:
  void put(std::string_view text);
  void put(std::span<const TextColumn> columns, const void *data, const GiveText &own = {});
  // Writes the values of `columns` at the end of the line. Leaves out the last ones if they are zero.
  void putRest(const TextLine &columns, const void *data);
  // Writes "-" if the line is empty so far: an empty line would end the record or the section.
  void neverEmpty();

private:
  bool empty_ = true;
};

// Reads an amount as people and other programs write it. Returns nothing if a part of the text is no number.
std::optional<m4val> ReadWrittenAmount(std::string_view text);

// What happens to a field if the line ends before its column: it becomes empty, or keeps its value.
enum class Missing { isEmpty, stays };
void ReadColumns(ImportReader &file, std::span<const TextColumn> columns, void *data, const TakeText &own = {},
                 Missing missing = Missing::isEmpty);

// The columns of a line, by the names of their fields.
#pragma once

#include "core/m4val.h"
#include "definitions/descriptions.h"
#include "exchange/text/reader.h"

#include <functional>
#include <span>
#include <string>
#include <vector>

// Without a field nothing is written there, and what is read is passed over, unless somebody takes it.
struct TextColumn {
  std::string name;
  const FieldDesc *field = nullptr;
  bool own = false; // read and written by the functions of the layout (layouts.h)
  std::string whenEmpty;
  bool mayBeFlag = false; // older files have 0 or 1 in place of this column and the next
  bool repeats = false;   // to the end of the line
};
using TextLine = std::vector<TextColumn>;

using FieldFinder = std::function<const FieldDesc *(std::string_view name)>;
using TakeText = std::function<bool(const TextColumn &column, std::string_view text)>; // false: read it as usual
using GiveText = std::function<str255(const TextColumn &column)>;

// `Code Name / Addr1 - Addr2 Kind=1 ?Mark [CurncyCode ExchRate]`: a "/" begins a new line, "-" is a column that nobody
// reads, "=1" is read where the column is empty, "?" marks one that the layout reads itself, and with a "*" at its end it
// comes again and again. Brackets stand around two columns with an empty one before them; older files have the first one
// there, or a 0 or 1 in place of both.
std::vector<TextLine> ParseColumns(std::string_view columns, const FieldFinder &find);
// One line of a register or of a settings block.
TextLine ParseLine(const auto &description, std::string_view columns) {
  return ParseColumns(columns, [&](std::string_view name) { return description.find(name); }).front();
}
// The program's own notes are only in a whole backup.
enum class TextOf { records, backup };
// All fields in their order.
TextLine ColumnsOf(const std::vector<FieldDesc> &fields, TextOf text = TextOf::records);
// The fields that the lines leave out.
TextLine ColumnsLeft(const std::vector<FieldDesc> &fields, const std::vector<const TextLine *> &lines,
                     TextOf text = TextOf::records);

// Puts fields on a line, with the calls of output/writer.h.
class LineWriter {
public:
  void put(std::string_view text);
  void put(std::span<const TextColumn> columns, const void *data, const GiveText &own = {});
  // Those that only newer programs know: up to the last one that holds something.
  void putRest(const TextLine &columns, const void *data);
  // A line without anything on it would end the record or the section.
  void neverEmpty();

private:
  bool empty_ = true;
};

// An amount as people and other programs write it. Nothing when the text is none to its end.
std::optional<m4val> ReadWrittenAmount(std::string_view text);

// What the line does not have is read as empty, or stays as it is.
enum class Missing { isEmpty, stays };
void ReadColumns(ImportReader &file, std::span<const TextColumn> columns, void *data, const TakeText &own = {},
                 Missing missing = Missing::isEmpty);

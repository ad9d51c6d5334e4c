/*
 * Writes records as lines of text and reads them back, using the same column lists in both
 * directions. The constructor prepares these lists from a layout or, without one, from the fields
 * of the register: `lines_` and `rest_` for the record itself, `rows_` for its rows. Writing and
 * reading then walk through them in the same order, so a change to one side needs the same change
 * on the other. `read` first stores what the file contains and afterwards translates codes,
 * completes fields and fills in what other programs left out.
 */
#include "exchange/text/form.h"

#include "database/engine/engine.h"
#include "database/records/imports.h"
#include "definitions/buffers.h"
#include "exchange/codes.h"
#include "exchange/text/fields.h"
#include "exchange/text/layouts.h"
#include "exchange/text/sentrecords.h"
#include "output/writer.h"

#include <algorithm>
#include <sstream>

namespace {

// A row is a plain block of bytes, so the kind is copied out instead of being read through a cast
// pointer.
std::int16_t KindOf(const std::byte *row) {
  std::int16_t kind;
  std::memcpy(&kind, row, sizeof kind);
  return kind;
}

} // namespace

TextForm::TextForm(Register number, TextOf text) : TextForm(number, CurrentLayout(number), text) {}
TextForm::TextForm(Register number, int version)
    : TextForm(number, version == 0 ? nullptr : FindLayout(number, version), TextOf::records) {}

TextForm::TextForm(Register number, const RecordLayout *layout, TextOf text)
    : desc_(DescribeRecord(number)), layout_(layout), text_(text) {
  const bool hasRows = desc_.rows && desc_.rowsOffset >= 0;
  // A layout may exist without a header. Its columns are then all fields, as without a layout, but
  // its functions still apply.
  if (layout_ && !layout_->header.empty()) {
    lines_ = ParseColumns(layout_->header, [&](std::string_view name) { return desc_.find(name); });
    // Only the current layout appends the fields that it does not name. With an older one, `rest_`
    // stays empty.
    if (layout_->current) {
      std::vector<const TextLine *> lines;
      for (const TextLine &line : lines_) lines.push_back(&line);
      rest_ = ColumnsLeft(desc_.fields, lines, text);
    }
    if (!hasRows) return;
    kindFirst_ = layout_->rows.size() > 1;
    for (const auto &[kind, columns] : layout_->rows) rows_.push_back(rowFormOf(kind, columns));
    return;
  }
  lines_.push_back(ColumnsOf(desc_.fields, text));
  markOwn(lines_.back());
  if (!hasRows) return;
  kindFirst_ = desc_.rows->kinds > 1;
  const TextLine all = ColumnsOf(desc_.rows->fields, text);
  if (!kindFirst_) {
    rows_.push_back({0, all, {}});
    markOwn(rows_.back().columns);
    return;
  }
  // Kind 1 comes last, as the last form is also used for rows of an unknown kind.
  for (int kind = desc_.rows->kinds; kind >= 1; kind--) {
    // The first column of `all` is left out because it is the kind, which writeRow and readRow
    // handle themselves.
    RowForm &form = rows_.emplace_back(RowForm{kind, {all.begin() + 1, all.end()}, {}});
    for (TextColumn &column : form.columns)
      // In the file, all kinds of rows have the same columns. Those that a kind does not use are empty.
      if (column.field && column.field->kind != kind) column.field = nullptr;
  }
}

// Does for columns made from the fields what "?" does in a layout: `own` lists their names,
// separated by blanks.
void TextForm::markOwn(TextLine &columns) const {
  if (!layout_) return;
  std::istringstream words{std::string(layout_->own)};
  for (std::string name; words >> name;)
    for (TextColumn &column : columns)
      if (column.name == name) column.own = true;
}

TextForm::RowForm TextForm::rowFormOf(int kind, std::string_view columns) const {
  // Selects the kind whose fields are looked up. Kind 0, and registers with just one kind of row,
  // use the fields of kind 1.
  const int described = desc_.rows->kinds > 1 && kind > 0 ? kind : 1;
  RowForm form{kind, {}, {}};
  form.columns =
      ParseColumns(columns, [&](std::string_view name) { return desc_.rows->find(name, described); }).front();
  if (!layout_->current) return form;
  form.rest = ColumnsLeft(desc_.rows->fields, {&form.columns}, text_);
  // Drops the fields of other kinds, and also the kind itself at offset 0 if it has its own place
  // in the line. Otherwise it would be written twice.
  std::erase_if(form.rest, [&](const TextColumn &column) {
    return column.field->kind != described || (kindFirst_ && column.field->offset == 0);
  });
  return form;
}

// Needs at least one element in `rows_`. With forms for the kinds 3, 2 and 1, a row of kind 7 gets
// the form of kind 1.
const TextForm::RowForm &TextForm::rowForm(int kind) const {
  const auto found = std::ranges::find(rows_, kind, &RowForm::kind);
  return found == rows_.end() ? rows_.back() : *found;
}

// ---- writing --------------------------------------------------------------------------------------------------------

void TextForm::write(const void *record) const {
  GiveText own;
  if (layout_ && layout_->give)
    own = [&](const TextColumn &column) { return layout_->give(record, nullptr, column.name); };
  for (const TextLine &columns : lines_) {
    LineWriter line;
    line.put(columns, record, own);
    if (&columns == &lines_.back()) line.putRest(rest_, record);
    if (&columns == &lines_.front()) line.neverEmpty();
    if (&columns != &lines_.back()) RepLineFeedOne();
  }
  if (rows_.empty()) return;
  RepLineFeedOne();
  Handle rows;
  // The record holds only a handle to its rows. The handle is copied, not the rows, which still
  // belong to the record.
  std::memcpy(&rows, static_cast<const std::byte *>(record) + desc_.rowsOffset, sizeof rows);
  const int size = desc_.rows->size, count = M4GetHandleSize(rows) / size;
  for (int i = 0; i < count; i++) {
    writeRow(record, static_cast<const std::byte *>(M4HandleData(rows)) + i * size);
    RepLineFeedOne();
  }
}

void TextForm::writeRow(const void *record, const std::byte *row) const {
  const int kind = kindFirst_ ? KindOf(row) : 0;
  const RowForm &form = rowForm(kind);
  std::span<const TextColumn> columns = form.columns;
  LineWriter line;
  // Here the first column tells whether a kind follows. A row of kind 1 whose first field is A100
  // begins with A100 and has no kind; a row of kind 3 begins with an empty column and then 3. If
  // the first field of a row of kind 1 is empty, its kind is written, too.
  if (kindFirst_ && layout_ && layout_->kindAfterFirst) {
    const FieldDesc *first = columns.front().field;
    const str255 text = kind == 1 ? FieldToFile(*first, row + first->offset) : str255();
    line.put(text);
    if (text.empty()) line.put(IntToText(kind));
    // A form of kind 0 still contains the first column, which has been written above.
    if (form.kind == 0) columns = columns.subspan(1);
  } else if (kindFirst_) {
    line.put(IntToText(kind));
  }
  GiveText own;
  if (layout_ && layout_->give) own = [&](const TextColumn &column) { return layout_->give(record, row, column.name); };
  line.put(columns, row, own);
  line.putRest(form.rest, row);
  line.neverEmpty();
}

// ---- reading --------------------------------------------------------------------------------------------------------

bool TextForm::read(ImportReader &file, void *record) const {
  const bool fits = readAsItStands(file, record);
  // Reset for each record, so that the early returns below do not leave the value of the previous
  // one.
  sentByOthers = false;
  // The file may come from a company with other account codes. They are replaced by those of this company first, as the
  // code below looks up the accounts.
  if (textImportRuns && TranslatesCodes()) TranslateRecordCodes(desc_.number, record);
  if (file.hasAllFields) return fits;
  // `complete` corrects fields after reading, such as "_" for an empty text. If an old layout has no such function,
  // that of the current layout is called.
  const RecordLayout *layout = layout_ && layout_->complete ? layout_ : CurrentLayout(desc_.number);
  if (layout && layout->complete) layout->complete(record);
  if (!HasTypedFields(desc_.number)) return fits;
  const bool isOwn = restoringBackup || (!file.lacksFields && file.isOwnFile());
  // Kept for the next records, as this form is usually used for many of them.
  if (!isOwn && !sent_) sent_ = std::make_shared<SentForm>(desc_.number);
  // The order of the conditions matters: TypeSentRecord also runs outside a text import, where
  // only its result is ignored. It does not run for a record with too many rows.
  sentByOthers = fits && !isOwn && TypeSentRecord(*sent_, record, SentFields(file)) && textImportRuns;
  return fits;
}

bool TextForm::readAsItStands(ImportReader &file, void *record) const {
  TakeText own;
  if (layout_ && layout_->take)
    own = [&](const TextColumn &column, std::string_view text) {
      return layout_->take(record, nullptr, column.name, text);
    };
  file.beginRecord();
  for (const TextLine &columns : lines_) {
    if (&columns != &lines_.front()) file.nextLine();
    ReadColumns(file, columns, record, own);
  }
  ReadColumns(file, rest_, record, {}, Missing::stays);
  bool fits = true;
  const std::int32_t mostRows = restoringBackup ? MostWidenedRows : LargestRowData;
  if (!rows_.empty()) {
    std::vector<std::byte> row(desc_.rows->size);
    const bool remembersRows = !restoringBackup && HasTypedFields(desc_.number);
    while (file.nextRecord()) {
      // Compares bytes, including the row about to be added. Once a row does not fit, the others
      // are still passed over, so that the reader reaches the end of the record.
      fits = fits && (MatRowCount(desc_.number, record) + 1) * desc_.rows->size <= mostRows;
      if (!fits) continue;
      // The buffer is reused. Without this, a field missing from a short line could keep the value
      // of the previous row.
      std::ranges::fill(row, std::byte());
      // Entries from this position on belong to the row. They are moved to `filledInRows` and then
      // cut off, so that `filled` again describes only the record's own fields.
      const std::size_t filled = file.filled.size();
      file.row = MatRowCount(desc_.number, record);
      readRow(file, record, row.data());
      // readRow may have added a row to the record, so the rows are counted again.
      MatRowPut(desc_.number, record, MatRowCount(desc_.number, record), row.data());
      if (remembersRows) {
        // Resizing to the number of rows keeps both lists in step: a row that readRow added gets
        // an empty entry, and the last entry belongs to the row just stored.
        file.filledInRows.resize(static_cast<std::size_t>(MatRowCount(desc_.number, record)));
        file.filledInRows.back().assign(file.filled.begin() + static_cast<std::ptrdiff_t>(filled), file.filled.end());
      }
      file.filled.resize(filled);
    }
  }
  return fits;
}

// Mirrors writeRow. The kind has to be known before the other columns are read, as it selects
// their form; without a kind in the line, it is 1.
void TextForm::readRow(ImportReader &file, void *record, std::byte *row) const {
  std::int16_t kind = 1;
  std::size_t done = 0; // columns of the row that have been read already
  const FieldDesc *first = nullptr;
  if (kindFirst_) {
    const std::string_view text = file.field();
    if (!layout_ || !layout_->kindAfterFirst) {
      if (!text.empty()) kind = static_cast<std::int16_t>(TextToInt(text));
    } else if (!text.empty()) {
      // A text in the first column means kind 1. It has already been taken from the line, so it is
      // stored here and its column is skipped below.
      first = rowForm(1).columns.front().field;
      FieldFromFile(*first, row + first->offset, text);
      done = 1;
    } else {
      kind = static_cast<std::int16_t>(TextToInt(file.field()));
      // In a form of kind 0, the empty first column has been read already; other forms begin after
      // the kind.
      done = rowForm(kind).kind == 0;
    }
  }
  const RowForm &form = rowForm(kind);
  TakeText own;
  if (layout_ && layout_->take)
    own = [&](const TextColumn &column, std::string_view text) {
      return layout_->take(record, row, column.name, text);
    };
  ReadColumns(file, std::span(form.columns).subspan(done), row, own);
  ReadColumns(file, form.rest, row, {}, Missing::stays);
  // Stores the kind as it was read, even if it is unknown and the last form was used. The layout's
  // `take` runs before this.
  if (kindFirst_) std::memcpy(row, &kind, sizeof kind); // stores the kind in the row's first field
}

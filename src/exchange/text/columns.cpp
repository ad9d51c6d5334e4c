/*
 * Converts between the values of a line in a text file and the fields of a record in memory. Both
 * directions follow a list of TextColumn, made from a layout in words, from the fields of a
 * record, or from those that a layout leaves out. The columns point to the field descriptions, so
 * these must live as long as the lists. LineWriter and ReadColumns reach a value through the
 * offset of its field, but offer columns marked `own` to the caller's function first.
 */
#include "exchange/text/columns.h"

#include "core/services.h"
#include "database/records/imports.h"
#include "exchange/text/fields.h"
#include "output/writer.h"

#include <algorithm>
#include <sstream>

namespace {

bool IsStored(const FieldDesc &field) {
  return !IsHandleType(field.type) && field.type != ftSecondName && field.storage() > 0;
}

bool IsIn(TextOf text, const FieldDesc &field) { return text == TextOf::backup || !field.isInner(); }

TextColumn ColumnOf(const FieldDesc &field) {
  const bool stored = IsStored(field);
  return {.name = field.name, .field = stored ? &field : nullptr, .own = !stored};
}

const void *At(const void *data, const FieldDesc &field) { return static_cast<const std::byte *>(data) + field.offset; }
void *At(void *data, const FieldDesc &field) { return static_cast<std::byte *>(data) + field.offset; }

bool IsAllZero(const void *data, const FieldDesc &field) {
  const auto *bytes = static_cast<const std::byte *>(At(data, field));
  return std::all_of(bytes, bytes + field.storage(), [](std::byte byte) { return byte == std::byte(); });
}

// Spreadsheets separate thousands with non-breaking spaces, and some write the minus at the end: "1 500,00-".
bool IsNumberOfSpreadsheet(std::string_view text) {
  constexpr std::string_view blanks = " \xA0";
  // Numbers such as "1500,00" and "-5" give false, as PlainNumber has nothing to change in them. A
  // lone "-" has no digit and gives false too.
  return text.find_first_not_of("0123456789.,-+ \xA0") == text.npos && text.find_first_of("0123456789") != text.npos &&
         (text.ends_with('-') || text.starts_with('+') || text.find_first_of(blanks) != text.npos);
}
std::string PlainNumber(std::string_view text) {
  std::string number(text);
  std::erase_if(number, [](char character) { return character == ' ' || character == '\xA0' || character == '+'; });
  // This test must come before the one for a minus at the end, which would turn "99,-" into
  // "-99,". If the decimal separator is a point, "99,-" becomes "99.0".
  if (number.ends_with(",-") || number.ends_with(".-")) {
    number.back() = '0'; // 99,- is a price of 99 without cents, and not negative
    if (!formats.decimalSeparator.empty()) number.end()[-2] = formats.decimalSeparator[0];
  } else if (number.ends_with('-') && !number.starts_with('-')) {
    number.pop_back();
    number.insert(0, 1, '-');
  }
  return number;
}

// In a layout, "-" is a column without a field, "?" marks one for the caller's function, "*" at
// the end lets it repeat, and "Percent=5" gives 5 as the value of an empty column.
TextColumn ParseColumn(std::string_view word, const FieldFinder &find) {
  TextColumn column;
  if (word == "-") return column;
  if (word.starts_with('?')) {
    column.own = true;
    word.remove_prefix(1);
  }
  const std::size_t equals = word.find('=');
  if (equals != word.npos) column.whenEmpty = word.substr(equals + 1);
  column.repeats = word.ends_with('*');
  if (column.repeats) word.remove_suffix(1);
  column.name = word.substr(0, equals);
  column.field = find(column.name);
  if (!column.field && !column.own)
    M4ErrorLogged("A layout of text files names " + column.name + ", which is no field");
  if (column.field && !IsStored(*column.field)) column.field = nullptr;
  return column;
}

} // namespace

std::vector<TextLine> ParseColumns(std::string_view columns, const FieldFinder &find) {
  std::vector<TextLine> lines(1);
  std::istringstream words{std::string(columns)};
  for (std::string word; words >> word;) {
    if (word == "/") {
      lines.emplace_back();
      continue;
    }
    // Only the first column of a pair is marked: "[A B]" sets mayBeFlag for A, and ReadColumns
    // takes B as the column after it.
    const bool opens = word.front() == '[';
    if (opens) word.erase(0, 1);
    if (word.back() == ']') word.pop_back();
    lines.back().push_back(ParseColumn(word, find));
    lines.back().back().mayBeFlag = opens;
  }
  return lines;
}

TextLine ColumnsOf(const std::vector<FieldDesc> &fields, TextOf text) {
  TextLine columns;
  for (const FieldDesc &field : fields)
    if (!IsHandleType(field.type) && IsIn(text, field)) columns.push_back(ColumnOf(field));
  return columns;
}

// Compares addresses of descriptions, not names, so `fields` must be the list in which the columns
// of `lines` were found. Each column returned has a field, which putRest needs.
TextLine ColumnsLeft(const std::vector<FieldDesc> &fields, const std::vector<const TextLine *> &lines, TextOf text) {
  TextLine left;
  for (const FieldDesc &field : fields) {
    const auto names = [&](const TextLine *line) {
      return std::ranges::find(*line, &field, &TextColumn::field) != line->end();
    };
    if (IsStored(field) && IsIn(text, field) && std::ranges::none_of(lines, names)) left.push_back(ColumnOf(field));
  }
  return left;
}

// ---- writing --------------------------------------------------------------------------------------------------------

void LineWriter::put(std::string_view text) {
  RepFieldValue(text);
  empty_ &= text.empty();
}

void LineWriter::put(std::span<const TextColumn> columns, const void *data, const GiveText &own) {
  for (const TextColumn &column : columns) {
    // The extra empty value tells ReadColumns that the real one comes next. Without it, a value of
    // "0" or "1" would be taken for a flag.
    if (column.mayBeFlag) put({});
    if (column.own && own)
      put(own(column));
    else if (column.field)
      put(FieldToFile(*column.field, At(data, *column.field)));
    else
      put({});
  }
}

void LineWriter::putRest(const TextLine &columns, const void *data) {
  // Only zero fields at the end are left out. Of 7, 0, 3, 0, 0, the first three are written, as
  // the 0 in between keeps the 3 in its place.
  std::size_t count = columns.size();
  while (count > 0 && IsAllZero(data, *columns[count - 1].field)) count--;
  for (std::size_t i = 0; i < count; i++) put(FieldToFile(*columns[i].field, At(data, *columns[i].field)));
}

void LineWriter::neverEmpty() {
  if (empty_) put("-");
}

// ---- reading --------------------------------------------------------------------------------------------------------

// In a text file, a column such as "Sum" can have an amount that a record stores in two fields, debit and credit. This
// describes the column, as the record has no field "Sum".
static const FieldDesc signedAmount{.name = "Sum", .type = ftAmount};

std::optional<m4val> ReadWrittenAmount(std::string_view text) {
  const std::string number = IsNumberOfSpreadsheet(text) ? PlainNumber(text) : std::string(text);
  const m4val amount = TextToM4Val(number);
  return amount.isBlank() || !TakesWholeText(signedAmount, number) ? std::nullopt : std::optional(amount);
}

void ReadColumns(ImportReader &file, std::span<const TextColumn> columns, void *data, const TakeText &own,
                 Missing missing) {
  const bool fromOthers = textImportRuns && !restoringBackup;
  const auto store = [&](const TextColumn &column, std::string_view text) {
    if (!column.field) return;
    FieldFromFile(*column.field, At(data, *column.field), text);
    if (text.empty()) return;
    file.filled.push_back(column.field);
    if (file.row < 0 && column.field->type == ftDate) file.days.emplace_back(column.field, text);
    if (fromOthers) file.doubtfulAmounts.add(*column.field, text, file.lineNumber());
    if (!restoringBackup && !TakesWholeText(*column.field, text)) file.noteUnread(*column.field, text);
  };
  // `next` returns a view of this string, so it must outlive the call. The next converted number
  // overwrites it, which is why `owned` keeps copies.
  std::string number;
  const auto next = [&](const TextColumn &column) {
    file.lacksFields |= file.atLineEnd();
    const std::string_view text = file.field();
    // Blanks and plus signs in a phone number or a date belong to the value, so PlainNumber must
    // not remove them.
    const bool mayBeText = column.field && (IsTextType(column.field->type) || column.field->type == ftDate);
    if (!fromOthers || mayBeText || !IsNumberOfSpreadsheet(text)) return text;
    return std::string_view(number = PlainNumber(text));
  };
  // Columns with a special function (`own`) are stored last: the function may need the values of other columns.
  std::vector<std::pair<const TextColumn *, std::string>> owned;
  for (std::size_t i = 0; i < columns.size(); i++) {
    const TextColumn &column = columns[i];
    if (missing == Missing::stays && file.atLineEnd() && column.whenEmpty.empty()) continue;
    std::string_view text = next(column);
    if (column.mayBeFlag) {
      // One "0" or "1" stands for both columns of the pair: both are stored as empty, and ++i
      // passes over the second. A marked column therefore needs another one after it.
      if (text == "0" || text == "1") {
        store(column, {});
        store(columns[++i], {});
        continue;
      }
      // Newer files have an extra empty column here. The value is in the next one.
      if (text.empty()) text = file.field();
    }
    // Stays at this column until the line ends. If i is 0, the unsigned index wraps around, and
    // i++ brings it back to 0.
    if (column.repeats && !file.atLineEnd()) i--;
    if (text.empty()) text = column.whenEmpty;
    if (column.own && own)
      owned.emplace_back(&column, text);
    else
      store(column, text);
  }
  for (const auto &[column, text] : owned)
    if (!own(*column, text))
      store(*column, text);
    else if (!column->field && column->name.starts_with(signedAmount.name) && !restoringBackup) {
      // The function has taken this amount, so `store` did not see it, and its checks are made
      // here.
      if (fromOthers) file.doubtfulAmounts.add(signedAmount, text, file.lineNumber());
      if (!TakesWholeText(signedAmount, text)) file.noteUnread(signedAmount, text);
    }
}

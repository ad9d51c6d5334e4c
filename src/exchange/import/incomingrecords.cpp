#include "exchange/import/incomingrecords.h"

#include "core/date.h"
#include "definitions/language.h"
#include "exchange/import/import.h"
#include "exchange/text/fields.h"
#include "exchange/text/form.h"
#include "exchange/text/references.h"
#include "ledger/records/documentkinds.h"
#include "messages/Common.h"
#include "messages/Moving.h"

#include <algorithm>

namespace {

// Balances and statistics have room for a bit more than a century of months.
constexpr int mostYearsAhead = 50;

bool HasNoCode(Register number, const void *record) {
  const RecordDesc &desc = DescribeRecord(number);
  const KeyDesc *key = desc.mainKey();
  return key && std::ranges::all_of(key->segments, [&](const KeySegment &segment) {
           return IsTextType(segment.type) && static_cast<const char *>(record)[segment.offset] == 0; // its length
         });
}

// Customers ADA
std::string NameOf(Register number, const void *record) {
  const auto &registers = TheLanguage().registers;
  const auto entry = std::ranges::find_if(
      registers, [&](const NamedEntry &named) { return GetWindowDef(named.number).record == number; });
  return (entry == registers.end() ? "" : entry->name + " ") + MainKeyText(number, record).str();
}

} // namespace

bool IncomingRecords::isRead() {
  const auto &unread = importFile.unread;
  if (restoringBackup || !unread || IsTextType(unread->field->type)) return true;
  unread_.add(std::to_string(unread->line) + " (" + unread->text.str() + ")");
  return false;
}

bool IncomingRecords::read(const TextForm &form, Register number, void *record, bool mayRepeat) {
  line_ = importFile.lineNumber();
  if (form.read(importFile, record)) return accepts(number, record, mayRepeat);
  TellAtImportEnd(msg::TooManyRows);
  importCounts.refused++;
  return false;
}

bool IncomingRecords::accepts(Register number, const void *record, bool mayRepeat) {
  const std::int64_t line = std::exchange(line_, 0);
  if (restoringBackup) return true;
  const tLongDate date = GetRecordDate(number, record);
  const bool hasNoCode = HasNoCode(number, record), isFarAhead = date.year > Today().year + mostYearsAhead;
  if (!isRead() || hasNoCode || isFarAhead) {
    if (hasNoCode) withoutCode_.add(line ? line : importFile.lineNumber());
    const FileFormats withWholeYear;
    if (isFarAhead) farDates_.add(NameOf(number, record) + " (" + DateToText(date).str() + ")");
    importCounts.refused++;
    return false;
  }
  const bool isRepeated = !keys_.insert(std::to_string(number) + ' ' + MainKeyText(number, record).str()).second;
  if (isRepeated) repeated_.add(NameOf(number, record));
  if (importFile.unread) cut_.add(NameOf(number, record));
  if (!isRepeated || mayRepeat) return true;
  importCounts.refused++;
  return false;
}

void IncomingRecords::tell() const {
  unread_.tell(msg::RecordsNotRead);
  withoutCode_.tell(msg::RecordsWithoutCode);
  farDates_.tell(msg::RecordsTooFarAhead);
  repeated_.note(msg::RecordsRepeated);
  cut_.note(msg::TextsCut);
  codes_.tell();
}

#include "exchange/text/references.h"

#include "database/records/records.h"
#include "exchange/text/fields.h"
#include "windows/frame/modules.h"

#include <algorithm>

namespace {

// Separates the fields of a key in a reference: "1001:Anna Berg" is a contact of customer 1001. Codes never contain a
// colon.
constexpr char separator = ':';

const FieldDesc &FieldOf(const RecordDesc &desc, const KeySegment &segment) { return desc.fields[segment.field]; }

} // namespace

str255 MainKeyText(Register number, const void *record) {
  const RecordDesc &desc = DescribeRecord(number);
  str255 text;
  if (const KeyDesc *key = desc.mainKey())
    for (const KeySegment &segment : key->segments) {
      if (&segment != &key->segments.front()) text += separator;
      text += FieldToFile(FieldOf(desc, segment), static_cast<const std::byte *>(record) + segment.offset);
    }
  return text;
}

std::string NameOfRecord(Register number, const void *record) {
  const std::string name(NameInMenu(number));
  return (name.empty() ? "" : name + " ") + MainKeyText(number, record).str();
}

str255 RecordReference(Register number, Recid id) {
  if (!DescribeRecord(number).mainKey()) return {};
  const RecordBuffer record(number);
  ResetRecordRows(number, record.get());
  return ReadRecordById(number, id, record.get()) ? MainKeyText(number, record.get()) : str255();
}

Recid FindReference(Register number, std::string_view reference) {
  const RecordDesc &desc = DescribeRecord(number);
  const KeyDesc *key = desc.mainKey();
  if (!key || reference.empty()) return NoRecord;
  const RecordBuffer record(number);
  ResetRecordRows(number, record.get());
  // If the reference has more separators than the key needs, the additional ones belong to the first text field of the
  // key.
  std::ptrdiff_t inText = std::ranges::count(reference, separator) - std::ssize(key->segments) + 1;
  for (const KeySegment &segment : key->segments) {
    const bool last = &segment == &key->segments.back();
    std::size_t end = last ? reference.size() : std::min(reference.find(separator), reference.size());
    if (FieldOf(desc, segment).type == ftText)
      for (; inText > 0 && end < reference.size(); inText--)
        end = std::min(reference.find(separator, end + 1), reference.size());
    FieldFromFile(FieldOf(desc, segment), static_cast<std::byte *>(record.get()) + segment.offset,
                  reference.substr(0, end));
    reference.remove_prefix(std::min(end + 1, reference.size()));
  }
  Recid id = NoRecord;
  RecordExists(number, record.get(), &id);
  return id;
}

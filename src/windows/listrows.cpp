#include "windows/listrows.h"

#include "database/records/records.h"
#include "windows/events.h"
#include "windows/lists.h"

namespace {

std::vector<std::string> TextsOf(const WindowDesc &definition, const void *record) {
  std::vector<std::string> texts;
  for (const ListColumn &column : definition.listColumns) {
    const void *value = static_cast<const std::byte *>(record) + column.offset;
    const str255 text = column.type == ftComputed ? ComputedColumn(definition.windowClass, record)
                                                  : Field2StrEx(value, column.type, column.length);
    texts.push_back(text.str());
  }
  return texts;
}

} // namespace

ListOrder OrderOf(Window window) {
  return {.windowClass = WindowClassOf(window),
          .key = WindowKeyName(window),
          .descending = WindowAt(window).sortOrder != 0};
}

std::vector<ListRow> ReadListRows(const ListOrder &order, std::int32_t first, int count) {
  const WindowDesc &definition = GetWindowDef(order.windowClass);
  std::vector<ListRow> rows(std::max(count, 0));
  const RecordBuffer record(definition.record);
  for (ListRow &row : rows) {
    if (!ReadNthRecordFromEnd(definition.record, order.key, first++, record.get(), &row.id, order.descending)) break;
    row.texts = TextsOf(definition, record.get());
  }
  return rows;
}

Recid ReadListId(const ListOrder &order, std::int32_t position) {
  const Register number = GetWindowDef(order.windowClass).record;
  const RecordBuffer record(number);
  Recid id = NoRecord;
  ReadNthRecordFromEnd(number, order.key, position, record.get(), &id, order.descending);
  return id;
}

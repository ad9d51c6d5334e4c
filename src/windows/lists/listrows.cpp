#include "windows/lists/listrows.h"

#include "database/records/records.h"
#include "windows/lists/lists.h"
#include "windows/records/values.h"
#include "windows/window/events.h"

namespace {

std::vector<std::string> TextsOf(const WindowDesc &definition, const void *record) {
  std::vector<std::string> texts;
  for (const ListColumn &column : definition.listColumns) {
    const void *value = static_cast<const std::byte *>(record) + column.offset;
    const str255 text = column.type == ftComputed ? ComputedColumn(definition.windowClass, record)
                                                  : ShownValue(value, column.type, column.length);
    texts.push_back(text.str());
  }
  return texts;
}

struct RowsRequest {
  static constexpr auto code = RequestCode::listRows;
  static constexpr int mostRows = 1000; // more than any screen can show
  Register number = 0;
  std::int32_t first = 0;
  std::int16_t count = 0, windowClass = 0;
  str255 key;
  bool descending = false;
  std::vector<ListRow> rows = std::vector<ListRow>(count);

  void body(auto &wire) {
    wire.registerNumber(number);
    wire(first, count, windowClass);
    wire.keyName(number, key);
    wire(descending);
    wire.require(GetWindowDef(windowClass).record == number && count >= 0 && count <= mostRows);
  }
  void reply(auto &wire) {
    for (ListRow &row : rows) {
      bool found = row.id != NoRecord;
      wire(found);
      if (!found) continue;
      wire(row.id);
      row.texts.resize(GetWindowDef(windowClass).listColumns.size());
      for (std::string &text : row.texts) wire(text);
    }
  }
  void serve() {
    rows.resize(count);
    const RecordBuffer record(number);
    for (ListRow &row : rows) {
      if (ReadNthRecordFromEnd(number, key, first, record.get(), &row.id, descending))
        row.texts = TextsOf(GetWindowDef(windowClass), record.get());
      else if (first > 0)
        break;
      first++;
    }
  }
};

} // namespace

ListOrder OrderOf(Window window) {
  return {.windowClass = WindowClassOf(window),
          .key = WindowKeyName(window),
          .descending = WindowAt(window).sortOrder != 0};
}

std::vector<ListRow> ReadListRows(const ListOrder &order, std::int32_t first, int count) {
  return Performed(RowsRequest{GetWindowDef(order.windowClass).record, first,
                               static_cast<std::int16_t>(std::max(count, 0)),
                               static_cast<std::int16_t>(order.windowClass), order.key, order.descending})
      .rows;
}

Recid ReadListId(const ListOrder &order, std::int32_t position) {
  const Register number = GetWindowDef(order.windowClass).record;
  const RecordBuffer record(number);
  Recid id = NoRecord;
  ReadNthRecordFromEnd(number, order.key, position, record.get(), &id, order.descending);
  return id;
}

std::span<const Request> ListRequests() {
  static constexpr Request requests[] = {RequestOf<RowsRequest>};
  return requests;
}

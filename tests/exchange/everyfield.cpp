// Makes a company in which every field of every register and settings block has a value, to test backups and imports.
#include "blocks/FormatsBlock.h"
#include "exchange/backup/backup.h"
#include "files.h"
#include "registers/AttachedVc.h"
#include "registers/InvSourceVc.h"

#include <gtest/gtest.h>

namespace {

// Gives each field a different value: texts of full length with national letters, blank and zero amounts, amounts with
// more decimals than are shown, days of other centuries. Fields of the main key are never empty.
class Values {
public:
  void fill(const std::vector<FieldDesc> &fields, void *data, int kind = 1, const KeyDesc *key = nullptr) {
    for (const FieldDesc &field : fields)
      if (field.kind == kind && !IsHandleType(field.type) && field.storage() > 0 && !IsMark(field.name))
        fill(field, static_cast<std::byte *>(data) + field.offset,
             !key || std::ranges::find(key->segments, field.offset, &KeySegment::offset) == key->segments.end());
  }

private:
  // These flags say what was done with a record. They stay 0, as the import sets them when it has done the same.
  static bool IsMark(const std::string &name) {
    for (const char *mark : {"IndexDone", "PostDone", "StatDone", "HistDone", "HistoryDone", "OpenRegistered"})
      if (name == mark) return true;
    return false;
  }

  void fill(const FieldDesc &field, void *value, bool mayBeEmpty) {
    next_++;
    if (IsTextType(field.type)) {
      std::string text; // starts with a number, so that short codes differ, too
      for (int rest = next_; rest > 0; rest /= 36) text += "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ"[rest % 36];
      while (text.size() < static_cast<std::size_t>(field.length)) text += "\xC5\xC4\xD6_-X"[text.size() % 6];
      if (next_ % 11 == 0 && field.type != ftCode && mayBeEmpty) text.clear();
      Str2Field(value, field.type, field.length, text);
    } else if (IsAmountType(field.type)) {
      const m4val values[] = {m4val(next_) + m4val("0.1234567"), -m4val(next_), 0, m4val::blank(),
                              m4val("123456789012345678901.2345678")};
      std::memcpy(value, &values[next_ % 5], sizeof(m4val));
    } else if (field.type == ftDate) {
      const tLongDate dates[] = {{1, 2, 1962}, {28, 2, 2064}, {}, {31, 12, 2099}};
      std::memcpy(value, &dates[next_ % 4], sizeof(tLongDate));
    } else if (field.type == ftStamp) {
      const TimeStamp stamp{{2026, 12, 31, 23, 59, static_cast<std::int16_t>(next_ % 60)}};
      std::memcpy(value, &stamp, sizeof stamp);
    } else if (field.storage() == 4) {
      const std::int32_t number = next_ % 13 || !mayBeEmpty ? next_ * 1000 : -1;
      std::memcpy(value, &number, sizeof number);
    } else {
      const auto number = static_cast<std::int16_t>(next_ % 5 ? next_ : -next_);
      std::memcpy(value, &number, sizeof number);
    }
  }

  std::int32_t next_ = 0;
};

} // namespace

void FillCompany() {
  Values values;
  const FormatsBlock formats{.DateOrder = 1, .DayWidth = 0, .DateSep = "/", .DecimalSep = ",", .ThousandSep = "."};
  ForEachOfBackup(
      [&](BlockNumber number) {
        const BlockDesc &block = *FindBlockDesc(number);
        std::string data(block.fixed() ? block.size : 3 * block.size, 0);
        if (block.fixed())
          values.fill(block.fields, data.data());
        else
          for (const int row : {0, 2}) values.fill(block.rows->fields, &data[row * block.size]); // row 1 stays empty
        if (number == FormatsBlock::number) std::memcpy(data.data(), &formats, sizeof formats);
        StoreBlock(number, data.data(), static_cast<int>(data.size()));
      },
      [&](Register number) {
        if (number == AttachedVc::number || number == InvSourceVc::number) return; // these refer to other records
        const RecordDesc &desc = DescribeRecord(number);
        for (int n = 0; n < 3; n++) {
          const RecordBuffer record(number);
          values.fill(desc.fields, record.get(), 1, desc.mainKey());
          for (const int kind : {1, 1, 3, 4, 5, 2, 0}) {
            if (n == 2 || !desc.rows || desc.rowsOffset < 0) break;
            const bool described = desc.rows->kinds > 1 && desc.rows->find("RowKind", kind);
            std::vector<std::byte> row(desc.rows->size); // the first row stays empty
            if (MatRowCount(number, record.get()) > 0) values.fill(desc.rows->fields, row.data(), described ? kind : 1);
            if (const FieldDesc *field = desc.rows->find("RowKind"))
              row[field->offset] = std::byte(described || desc.rows->kinds == 1 ? kind : 1),
              row[field->offset + 1] = {};
            MatRowPut(number, record.get(), MatRowCount(number, record.get()), row.data());
          }
          Recid id;
          StoreRecord(number, record.get(), false, id);
          ASSERT_NE(id, NoRecord) << desc.name;
        }
      });
}

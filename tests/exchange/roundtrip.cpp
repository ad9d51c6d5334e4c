// A backup brings everything back.
#include "blocks/FormatsBlock.h"
#include "exchange/backup/backup.h"
#include "files.h"
#include "registers/AttachedVc.h"
#include "registers/CustVc.h"
#include "registers/InvSourceVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjBudgetVc.h"

#include <gmock/gmock.h>

#include <map>

namespace {

// A value for every field, each another one: texts of full length with national letters, blank and zero amounts,
// amounts with more decimals than are shown, days of other centuries.
class Values {
public:
  void fill(const std::vector<FieldDesc> &fields, void *data, int kind = 1) {
    for (const FieldDesc &field : fields)
      if (field.kind == kind && !IsHandleType(field.type) && field.storage() > 0 && !IsMark(field.name))
        fill(field, static_cast<std::byte *>(data) + field.offset);
  }

private:
  // Set again when the import has done what they tell.
  static bool IsMark(const std::string &name) {
    for (const char *mark : {"IndexDone", "PostDone", "StatDone", "HistDone", "HistoryDone", "OpenRegistered"})
      if (name == mark) return true;
    return false;
  }

  void fill(const FieldDesc &field, void *value) {
    next_++;
    if (IsTextType(field.type)) {
      std::string text; // codes of two characters differ too
      for (int rest = next_; rest > 0; rest /= 36) text += "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ"[rest % 36];
      while (text.size() < static_cast<std::size_t>(field.length)) text += "\xC5\xC4\xD6_-X"[text.size() % 6];
      if (next_ % 11 == 0 && field.type != ftCode) text.clear();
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
      const std::int32_t number = next_ % 7 ? next_ * 1000 : -1;
      std::memcpy(value, &number, sizeof number);
    } else {
      const auto number = static_cast<std::int16_t>(next_ % 5 ? next_ : -next_);
      std::memcpy(value, &number, sizeof number);
    }
  }

  std::int32_t next_ = 0;
};

using Bytes = std::string;
Bytes BytesOf(const void *data, std::size_t size) { return {static_cast<const char *>(data), size}; }

// Everything that is stored, without the addresses of rows.
std::map<std::string, std::vector<Bytes>> Content() {
  std::map<std::string, std::vector<Bytes>> all;
  ForEachOfBackup(
      [&](BlockNumber number) {
        OwnedHandle data;
        ReadBlockHandle(number, data.variable());
        all[FindBlockDesc(number)->variable] = {BytesOf(M4HandleData(data.get()), M4GetHandleSize(data.get()))};
      },
      [&](Register number) {
        const RecordDesc &desc = DescribeRecord(number);
        const RecordBuffer record(number);
        for (int n = 1; ReadNthRecord(number, n, record.get()); n++) {
          Bytes bytes = BytesOf(record.get(), desc.size), rows;
          if (desc.rowsOffset >= 0) {
            Handle handle;
            std::memcpy(&handle, &bytes[desc.rowsOffset], sizeof handle);
            rows = BytesOf(M4HandleData(handle), M4GetHandleSize(handle));
            bytes.replace(desc.rowsOffset, sizeof handle, sizeof handle, 0);
          }
          all[desc.variable].push_back(bytes + rows);
        }
      });
  return all;
}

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
          for (const int row : {0, 2}) values.fill(block.rows->fields, &data[row * block.size]); // an empty one between
        if (number == FormatsBlock::number) std::memcpy(data.data(), &formats, sizeof formats);
        StoreBlock(number, data.data(), static_cast<int>(data.size()));
      },
      [&](Register number) {
        if (number == AttachedVc::number || number == InvSourceVc::number) return; // they name records that exist
        const RecordDesc &desc = DescribeRecord(number);
        for (int n = 0; n < 3; n++) {
          const RecordBuffer record(number);
          values.fill(desc.fields, record.get());
          for (const int kind : {1, 1, 3, 4, 5, 2, 0}) {
            if (n == 2 || !desc.rows || desc.rowsOffset < 0) break;
            const bool described = desc.rows->kinds > 1 && desc.rows->find("RowKind", kind);
            std::vector<std::byte> row(desc.rows->size); // the first one stays empty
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

TEST(Backup, BringsBackEveryFieldOfEveryRegisterAndSettingsBlock) {
  std::string first;
  std::map<std::string, std::vector<Bytes>> before;
  {
    TextFiles files;
    FillCompany();
    before = Content();
    first = files.backup();
  }
  TextFiles files;
  ASSERT_TRUE(files.import(first));
  EXPECT_THAT(shownMessages, testing::IsEmpty());
  const auto after = Content();
  for (const auto &[name, records] : before) {
    ASSERT_TRUE(after.contains(name)) << name;
    EXPECT_EQ(after.at(name).size(), records.size()) << name;
    if (after.at(name).size() != records.size()) continue;
    for (std::size_t i = 0; i < records.size(); i++) {
      const auto [was, is] = std::ranges::mismatch(records[i], after.at(name)[i]);
      EXPECT_TRUE(records[i] == after.at(name)[i]) << name << " record " << i << " at " << was - records[i].begin();
    }
  }
  EXPECT_TRUE(files.backup() == first);
}

// Restored records get other ids, so what names a record by its id has to find it again.
TEST(Backup, NotesAndSourcesOfInvoicesFindTheirRecords) {
  std::string backup;
  {
    TextFiles files;
    for (const char *code : {"BERG", "ADA"}) { // ids and codes in another order
      Record<CustVc> customer;
      customer->Code = code;
      StoreRecord(customer);
      Record<AttachedVc> note;
      note->SourceReg = CustVc::number;
      note->SourceId = customer.id;
      note->Comment = code;
      StoreRecord(note);
    }
    Record<ProjBudgetVc> budget;
    budget->PRCode = "P1";
    StoreRecord(budget);
    Record<InvSourceVc> source;
    source->DocNr = 1;
    AddRow(*source, {.SourceReg = ProjBudgetVc::number, .SourceNr = budget.id});
    AddRow(*source, {.SourceReg = OrderVc::number, .SourceNr = 77});
    StoreRecord(source);
    backup = files.backup();
  }
  TextFiles files;
  StoreRecord(*std::make_unique<Record<ProjBudgetVc>>()); // takes an id
  ASSERT_TRUE(files.import(backup));
  for (auto &note : Walk<AttachedVc>()) {
    Record<CustVc> customer;
    ASSERT_TRUE(ReadRecordById(CustVc::number, note->SourceId, customer.buffer()));
    EXPECT_EQ(customer->Code, note->Comment.view());
  }
  const auto source = Find<InvSourceVc>(0, 1);
  ASSERT_EQ(source.rows().size(), 2u);
  EXPECT_EQ(source.rows()[0].SourceNr, Find<ProjBudgetVc>(Str<20>("P1")).id);
  EXPECT_EQ(source.rows()[1].SourceNr, 77);
}

} // namespace

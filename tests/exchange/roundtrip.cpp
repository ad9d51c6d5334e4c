// A backup brings everything back.
#include "database/records/importcounts.h"
#include "exchange/backup/backup.h"
#include "files.h"
#include "registers/ActivityVc.h"
#include "registers/AttachedVc.h"
#include "registers/CustVc.h"
#include "registers/InvSourceVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjBudgetVc.h"

#include <gmock/gmock.h>

#include <map>

namespace {

using Bytes = std::string;
Bytes BytesOf(const void *data, std::size_t size) { return {static_cast<const char *>(data), size}; }

// The bytes of all settings blocks and records, by the name of the block or register. Addresses of rows are replaced by
// zeros.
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

// `Typed` notes which fields a user has typed. Only a backup restores it, as only this program can know it.
TEST(Backup, AloneBringsNotesOfTheProgram) {
  std::string backup, records;
  {
    TextFiles files;
    Record<OrderVc> order;
    order->SerNr = 7;
    order->Typed = 70000;
    AddRow(*order, {.RowKind = 1, .ArtCode = "TENT", .Typed = 5});
    StoreRecord(order);
    backup = files.backup();
    records = files.exported({.rn = 156, .Opt1 = OrderVc::number});
  }
  const auto notes = [](const std::string &text) {
    TextFiles files;
    files.import(text);
    const auto order = Find<OrderVc>(7);
    return order.rows().empty() ? std::pair(-1, -1) : std::pair<int, int>(order->Typed, order.rows()[0].Typed);
  };
  EXPECT_EQ(notes(backup), std::pair(70000, 5));
  EXPECT_EQ(notes(backup.substr(backup.find("format\t"))), std::pair(0, 0)) << "no backup without its first line";
  EXPECT_EQ(notes(records), std::pair(0, 0));
}

// Restored records get new ids. Notes and the sources of invoices refer to records by id, so these references have to
// be corrected.
TEST(Backup, NotesAndSourcesOfInvoicesFindTheirRecords) {
  std::string backup;
  {
    TextFiles files;
    for (const char *code : {"BERG", "GONE", "LOST", "ADA"}) { // ids and codes are in a different order
      Record<CustVc> customer;
      customer->Code = code;
      StoreRecord(customer);
      Record<AttachedVc> note;
      note->SourceReg = CustVc::number;
      note->SourceId = customer.id;
      note->Comment = code;
      StoreRecord(note);
    }
    DeleteRecordById(Find<CustVc>("GONE"));
    EXPECT_EQ(CountRecords(AttachedVc::number), 3) << "a note goes with its record";
    DeleteRecordByIdRaw(CustVc::number, Find<CustVc>("LOST").id); // older versions left the note behind
    Record<ActivityVc> call;
    call->CustCode = "ADA";
    call->TransDate = {6, 3, 2026};
    call->StartTime = "09:30"; // its key has a colon, too
    call->EMCode = "JS";
    StoreRecord(call);
    Record<AttachedVc> note;
    note->SourceReg = ActivityVc::number;
    note->SourceId = call.id;
    StoreRecord(note);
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
  StoreRecord(*std::make_unique<Record<ProjBudgetVc>>()); // so that restored records get other ids
  ASSERT_TRUE(files.import(backup));
  EXPECT_EQ(CountRecords(AttachedVc::number), 3);
  EXPECT_TRUE(shownMessages.empty()) << "nobody misses the note of a deleted record";
  EXPECT_TRUE(Exists<AttachedVc>(ActivityVc::number, Find<ActivityVc>("ADA").id));
  for (auto &note : Walk<AttachedVc>()) {
    if (note->SourceReg != CustVc::number) continue;
    Record<CustVc> customer;
    ASSERT_TRUE(ReadRecordById(CustVc::number, note->SourceId, customer.buffer()));
    EXPECT_EQ(customer->Code, note->Comment.view());
  }
  const auto source = Find<InvSourceVc>(0, 1);
  ASSERT_EQ(source.rows().size(), 2u);
  EXPECT_EQ(source.rows()[0].SourceNr, Find<ProjBudgetVc>(Str<20>("P1")).id);
  EXPECT_EQ(source.rows()[1].SourceNr, 77);

  EXPECT_TRUE(importCounts.isWhole());
  backup.replace(backup.find("BERG\t", backup.find("attached")), 4, "NONE");
  files.company.screen.dialogs.answers = {desk::Answer::yes}; // yes: replace existing records
  files.import(backup);
  EXPECT_FALSE(importCounts.isWhole()) << "a note is lost, and whoever restores at night has to know";
}

} // namespace

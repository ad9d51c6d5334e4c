// Somebody whose group refuses everything has a client of his own, and sends every request that stores.
#include "database/records/route.h"
#include "definitions/valuelists.h"
#include "ledger/records/actions.h"
#include "network/peer.h"
#include "output/runs.h"
#include "registers/AttachedVc.h"
#include "registers/UserVc.h"
#include "registers/WRVc.h"
#include "registers/traits.h"
#include "values/AccessKind.h"
#include "windows/jobs/specifications.h"

namespace {

// As requests have it.
std::string ImageOf(Register number, const void *record) {
  const int at = DescribeRecord(number).handleOffset;
  std::string fixed(static_cast<const char *>(record), RecordTypeSize(number));
  if (at < 0) return Bytes(fixed + I32(-1));
  Handle rows;
  std::memcpy(&rows, fixed.data() + at, sizeof rows);
  std::memset(fixed.data() + at, 0, sizeof rows);
  if (!rows) return Bytes(fixed + I32(-1));
  const std::string held(static_cast<const char *>(M4HandleData(rows)), M4GetHandleSize(rows));
  return Bytes(fixed + I32(std::ssize(held)) + held);
}

// His page setups, places of windows and choices; and notes, which everybody makes.
bool IsEverybodys(Register number) {
  return std::ranges::count(RegisterTrait::passing, number) || number == WRVc::number || number == AttachedVc::number;
}

// Every other record and all settings, by their names.
std::map<std::string, std::string> Contents() {
  std::map<std::string, std::string> all;
  for (Register number = 1; number <= LastRegister; number++) {
    if (!DescribeRecord(number).mainKey() || IsEverybodys(number)) continue;
    std::string &records = all[DescribeRecord(number).variable];
    const RecordBuffer record(number);
    for (int n = 1; ReadNthRecord(number, n, record.get(), nullptr); n++) records += ImageOf(number, record.get());
  }
  for (const BlockDesc &block : TheLanguage().blocks) {
    const OwnedHandle data(LocalRecords().readBlock(block.number));
    all[block.name].assign(static_cast<const char *>(M4HandleData(data.get())), M4GetHandleSize(data.get()));
  }
  return all;
}

class Refused : public Serving {
protected:
  // All that the window "Access groups" offers.
  static void refuseEverything() {
    auto group = Find<AccessVc>("SALES");
    M4DisposeHandle(group->Rows);
    for (std::int16_t kind = AccessKind::window; kind <= AccessKind::fileImport; kind++)
      for (int i = 0; !ValueListAt(kind + 2, i).text.empty(); i++)
        AddRow(*group, {.Kind = kind, .Id = ValueListAt(kind + 2, i).code});
    StoreRecord(group);
  }
};

TEST_F(Refused, ChangesNothingButWhatIsHisOwn) {
  refuseEverything();
  Peer demo(screen, port);
  std::optional<Peer> sales(std::in_place, screen, port);
  demo.logIn(), sales->logIn("sales");
  const auto ask = [&](int code, const std::string &body) {
    sales->ask(code, body);
    if (!sales->connected()) sales.emplace(screen, port), sales->logIn("sales");
  };
  const auto before = Contents();
  for (Register number = 1; number <= LastRegister; number++) {
    if (!DescribeRecord(number).mainKey()) continue;
    const RecordBuffer record(number);
    Recid id = NoRecord;
    ReadNthRecord(number, 1, record.get(), &id);
    const std::string reg = I16(number), image = ImageOf(number, record.get());
    ask(3, reg + image);
    ask(9, reg + I32(id) + image);
    ask(44, reg + I32(id) + I16(1) + image);
    for (int action = 1; action < 70; action++)
      for (const int code : {11, 7302})
        if (HasRecordAction(action, number)) ask(code, reg + I16(action) + I32(4) + I32(id));
    for (int kind = 1; kind <= 13; kind++) ask(30, reg + I16(kind) + image);
    for (int mark = 0; mark < 9; mark++) ask(7301, I16(mark) + I32(id));
    ask(5, reg + I32(id) + image);
  }
  for (const BlockDesc &block : TheLanguage().blocks) {
    const OwnedHandle stored(LocalRecords().readBlock(block.number));
    std::string data(static_cast<const char *>(M4HandleData(stored.get())), M4GetHandleSize(stored.get()));
    if (!data.empty()) data.back() ^= 1;
    ask(10, I16(block.number) + Bytes(data));
  }
  const auto run = [&](int code, const std::vector<JobEntry> &jobs, int medium, const std::string &before) {
    for (const JobEntry &job : jobs) ask(code, before + Bytes(Raw(ProposedSpecification(job, medium))));
  };
  run(31, TheLanguage().maintenances, Medium::window, "");
  run(43, TheLanguage().documents, Medium::printer, Text(""));
  for (const JobEntry &job : TheLanguage().exports)
    run(22, {job}, Medium::textFile, I16(job.number));
  for (int job = BatchJob::paymentProposal; job <= BatchJob::pricesFromGoodsReceipt; job++)
    ask(job, Bytes(Raw(RcVc{.SerFrom = 1, .Opt2 = 1})));
  ask(48, I32(demo.session));

  for (const auto &[name, contents] : Contents()) EXPECT_TRUE(contents == before.at(name)) << name;
  EXPECT_TRUE(demo.connected());
}

} // namespace

// A user whose access group refuses everything sends every request that stores something. The server must refuse them
// all, except for records that are the user's own.
#include "database/records/route.h"
#include "ledger/records/actions.h"
#include "network/peer.h"
#include "output/runs.h"
#include "registers/AttachedVc.h"
#include "registers/UserVc.h"
#include "registers/WRVc.h"
#include "registers/traits.h"
#include "support/refusals.h"
#include "windows/jobs/specifications.h"

namespace {

// Every user may store his own page setups, window positions and choices, and notes on records.
bool IsEverybodys(Register number) {
  return std::ranges::count(RegisterTrait::passing, number) || number == WRVc::number || number == AttachedVc::number;
}

std::string DataOf(const BlockDesc &block) {
  const OwnedHandle data(LocalRecords().readBlock(block.number));
  return {static_cast<const char *>(M4HandleData(data.get())), static_cast<std::size_t>(M4GetHandleSize(data.get()))};
}

// The content of all other registers and of all settings blocks, by name.
std::map<std::string, std::string> Contents() {
  std::map<std::string, std::string> all;
  for (Register number = 1; number <= LastRegister; number++) {
    if (!DescribeRecord(number).mainKey() || IsEverybodys(number)) continue;
    std::string &records = all[DescribeRecord(number).variable];
    const RecordBuffer record(number);
    for (int n = 1; ReadNthRecord(number, n, record.get(), nullptr); n++) records += ImageOf(number, record.get());
  }
  for (const BlockDesc &block : TheLanguage().blocks) all[block.name] = DataOf(block);
  return all;
}

class Refused : public Serving {
protected:
  Refused() {
    auto group = Find<AccessVc>("SALES");
    for (const AccessVc::Row &row : RefusalOfEverything()) AddRow(*group, row);
    StoreRecord(group);
  }

  void ask(int code, const std::string &body) {
    if (!sales || !sales->connected()) sales.emplace(screen, port), sales->logIn("sales");
    sales->ask(code, body);
  }

  // Takes the first record of the register, and requests to store it, to run every action on it, and to delete it.
  void changeRecord(Register number) {
    const RecordBuffer record(number);
    Recid id = NoRecord;
    ReadNthRecord(number, 1, record.get(), &id);
    const std::string its = I16(number), image = ImageOf(number, record.get());
    ask(3, its + image);
    ask(9, its + I32(id) + image);
    ask(44, its + I32(id) + I16(1) + image);
    for (int action = 1; action < 70; action++)
      for (const int code : {11, 7302})
        if (HasRecordAction(action, number)) ask(code, its + I16(action) + I32(sizeof id) + I32(id));
    for (int work = 1; work <= 13; work++) ask(30, its + I16(work) + image);
    for (int mark = 0; mark < 9; mark++) ask(7301, I16(mark) + I32(id));
    ask(5, its + I32(id) + image);
  }

  void changeSettings(const BlockDesc &block) {
    std::string data = DataOf(block);
    if (!data.empty()) data.back() ^= 1;
    ask(10, I16(block.number) + Bytes(data));
  }

  void runJobs() {
    const auto proposed = [](const JobEntry &job, int medium) {
      return Bytes(Raw(ProposedSpecification(job, medium)));
    };
    const Language &language = TheLanguage();
    for (const JobEntry &job : language.maintenances) ask(31, proposed(job, Medium::window));
    for (const JobEntry &job : language.documents) ask(43, Text("") + proposed(job, Medium::printer));
    for (const JobEntry &job : language.exports) ask(22, I16(job.number) + proposed(job, Medium::textFile));
    for (int job = BatchJob::paymentProposal; job <= BatchJob::pricesFromGoodsReceipt; job++)
      ask(job, Bytes(Raw(RcVc{.SerFrom = 1, .Opt2 = 1})));
  }

private:
  std::optional<Peer> sales; // logged in again whenever the server has ended his connection
};

TEST_F(Refused, ChangesNothingButWhatIsHisOwn) {
  Peer demo(screen, port);
  demo.logIn();
  const auto before = Contents();
  for (Register number = 1; number <= LastRegister; number++)
    if (DescribeRecord(number).mainKey()) changeRecord(number);
  for (const BlockDesc &block : TheLanguage().blocks) changeSettings(block);
  runJobs();
  ask(48, I32(demo.session));
  for (const auto &[name, contents] : Contents()) EXPECT_TRUE(contents == before.at(name)) << name;
  EXPECT_TRUE(demo.connected());
}

} // namespace

// Wages from the pay day to the bank, in the demo company: they count once, whatever is run and restored.
#include "blocks/LockDatesBlock.h"
#include "exchange/company.h"
#include "exchange/import/import.h"
#include "ledger/books/accountindex.h"
#include "ledger/books/balances.h"
#include "modules/payroll/pay.h"
#include "registers/PayTypeVc.h"
#include "support/books.h"
#include "support/journey.h"
#include "windows/jobs/jobs.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

const tLongDate payDay = D(2026, 12, 23);

class Wages : public Journey {
protected:
  Wages() { makeDemo(); }

  static void job(std::int16_t number, std::string_view numbers = {}) {
    StartMaintenance({.rn = number, .SelText1 = numbers, .sStartDate = payDay});
  }
  std::string fileOf(void (*start)(const RcVc &), RcVc spec) {
    screen.dialogs.files = {"OUT.TXT"};
    spec.Media = Medium::textFile;
    start(spec);
    return screen.folder.read("OUT.TXT");
  }
  // Of the pay day, by the balances and by the entries of the account.
  static std::vector<m4val> cost() {
    m4val entries;
    ReadAccount("7210", payDay, payDay,
                [&](const LedgerSource &, const AccountEntry &entry) { entries += entry.net(); });
    return {AccountSums({.account = "7210"}).between(D(2026, 12, 1), D(2026, 12, 31)).net(), entries};
  }
  void asUser(const std::function<void()> &steps) {
    work({[&] { logIn("demo", "demo"); }, steps});
  }
};
IN_BOTH_WAYS(Wages);

TEST_P(Wages, CountOnceFromTheSlipToTheLedger) {
  const int transactions = CountRecords(TransactionVc::number);
  const m4val salaries = 33500 + 29000 + 24500;
  asUser([&] {
    job(17);
    // 30 % tax on what is above 2000.
    EXPECT_THAT(fileOf(StartReport, {.rn = 101, .sStartDate = payDay}), HasSubstr("Total paid out\t62700,00"));
    const std::string file = fileOf(StartExport, {.rn = 161, .sStartDate = payDay});
    for (const char *line : {"9999-1000001\t24050,00\tEva", "9999-1000002\t20900,00", "9999-1000003\t17750,00"})
      EXPECT_THAT(file, HasSubstr(line));
  });
  EXPECT_THAT(cost(), ElementsAre(salaries, salaries));

  asUser([&] {
    job(19);
    job(19);
    fileOf(StartExport, {.rn = 127});
  });
  EXPECT_THAT(screen.dialogs.errors, IsEmpty());
  EXPECT_THAT(cost(), ElementsAre(salaries, salaries));
  EXPECT_EQ(CountRecords(TransactionVc::number), transactions + 2) << "one for each department";
  auto slip = Find(PaySlipVc::By::TransDate, payDay);
  slip->Status = 0;
  EXPECT_NE(UpdateRecord(slip), 0);

  CloseAllWindowsAndDb();
  std::filesystem::remove(database);
  ASSERT_TRUE(MakeCompany(database));
  currentRun = {};
  ASSERT_TRUE(ImportTextFile(screen.folder / "OUT.TXT"));
  EXPECT_THAT(cost(), ElementsAre(salaries, salaries)) << "restored";
  job(19);
  job(18, "1:999");
  EXPECT_EQ(CountRecords(PaySlipVc::number), 0);
  EXPECT_THAT(cost(), ElementsAre(salaries, salaries));
}

TEST_P(Wages, StayOutOfLockedPeriodsAndOffMissingAccounts) {
  Record<PayTypeVc> broken({.Code = "BROKEN", .DebitAcc = "7210"});
  StoreRecord(broken);
  auto person = Find<PersonVc>("2");
  AddRow(*person, {.PayType = "BROKEN", .Sum = 100});
  StoreRecord(person);
  const int slips = CountRecords(PaySlipVc::number);
  asUser([&] { job(17); });
  EXPECT_THAT(std::exchange(screen.dialogs.errors, {}), ElementsAre(HasSubstr("2 Jonas")));
  EXPECT_EQ(CountRecords(PaySlipVc::number), slips + 2);

  LockDatesBlock locks = Settings<LockDatesBlock>();
  locks.LedgerLockDate = D(2026, 12, 31);
  StoreSettings(locks);
  asUser([&] {
    job(17);
    job(19);
    job(18, "1:999");
  });
  EXPECT_THAT(screen.dialogs.errors, testing::AllOf(testing::SizeIs(3), testing::Each(HasSubstr("lock date"))));
  EXPECT_EQ(CountRecords(PaySlipVc::number), 2) << "only posted slips went";
  EXPECT_THAT(cost(), ElementsAre(58000, 58000));
}

} // namespace

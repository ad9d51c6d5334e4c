// Locks, named cursors, and opening and closing a company that several users share.
#include "support/company.h"

#include "blocks/LockDatesBlock.h"
#include "database/records/blocks.h"
#include "database/records/cursors.h"
#include "database/records/locks.h"
#include "database/records/needs.h"
#include "messages/Editing.h"
#include "messages/Program.h"
#include "messages/Records.h"
#include "registers/CustVc.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

// These replace functions of higher rooms, which `needs.h` declares.
static int clients = 0;
// The tests set these to choose what the functions below answer. They outlive a test, so the
// fixture resets them.
static bool windowsClose = true, usable = true, userLogsIn = true;
int CountSessions() { return clients; }
bool AskAllWindowsToClose() { return windowsClose; }
bool InitOnDatabaseOpen() { return usable; }
bool LoginDialog() { return userLogsIn; }

namespace {

constexpr BlockNumber CompanySettings = 129, OrderForm = 140;

// Without a `ServeSession` the calls run for the server's own user. A test makes one to act as
// `anna` or `bert` until its block ends.
class Sessions : public testing::Test {
protected:
  Sessions() {
    clients = 0;
    windowsClose = usable = userLogsIn = true;
    customer->Code = "ACME";
    StoreRecord(customer);
  }
  Company company;
  Record<CustVc> customer;
  Session anna{.id = 1, .served = true}, bert{.id = 2, .served = true};
};

TEST_F(Sessions, ALockedRecordIsEditedOnce) {
  Record<CustVc> read;
  const auto lock = [&] { return LockAndReadRecord(CustVc::number, customer.id, read.buffer()); };
  {
    const ServeSession serve(anna);
    EXPECT_TRUE(lock());
    EXPECT_EQ(read->Code, "ACME");
    EXPECT_FALSE(lock()) << "not in a second window either";
  }
  const ServeSession serve(bert);
  EXPECT_FALSE(lock());
  EXPECT_TRUE(IsRecordLocked(CustVc::number, customer.id));
  // The second try of `anna`, the try of `bert` and `IsRecordLocked` have each shown the message,
  // so even the query is not silent.
  EXPECT_EQ(shownMessages, std::vector<ShownMessage>(3, {msg::BeingEdited}));

  EXPECT_EQ(UpdateRecord(customer), 0) << "locks stop no rule from storing";
  UnlockRecord(CustVc::number, customer.id);
  EXPECT_FALSE(lock()) << "nobody ends the lock of another one";
  ReleaseSessionLocks(anna.id);
  EXPECT_TRUE(lock());
  // A store by the session that holds the lock ends it, so the next line can lock the record
  // again. The store by `bert` above left the lock of `anna` in place.
  EXPECT_EQ(UpdateRecord(customer), 0) << "which ends his own";
  EXPECT_TRUE(lock());
}

TEST_F(Sessions, ADeletedRecordIsNotLocked) {
  DeleteRecordById(customer);
  EXPECT_FALSE(LockAndReadRecord(CustVc::number, customer.id, customer.buffer()));
  // The failed call must not leave a lock behind on a record that is gone.
  EXPECT_FALSE(IsRecordLocked(CustVc::number, customer.id));
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::RecordDeleted}));
}

TEST_F(Sessions, AFullLockTableLocksNothing) {
  CustVc unread;
  // These 100 locks fill the table; no records need to exist for them. The next lock is refused
  // before the record is read, so `unread` stays empty until one place is free.
  for (Recid id = 1000; id < 1100; id++) EXPECT_TRUE(AddRecordLock(CustVc::number, id));
  EXPECT_FALSE(LockAndReadRecord(CustVc::number, customer.id, &unread));
  EXPECT_TRUE(unread.Code.empty());
  UnlockRecord(CustVc::number, 1050);
  EXPECT_TRUE(LockAndReadRecord(CustVc::number, customer.id, &unread));

  // Registers have a table of their own with 20 places. It still has room although the one for
  // records is full again.
  for (BlockNumber block = 200; block < 220; block++) EXPECT_TRUE(LockRegister(block));
  EXPECT_FALSE(LockRegister(CompanySettings));
  EXPECT_THAT(shownMessages,
              ElementsAre(ShownMessage{msg::TooManyRecordsEdited}, ShownMessage{msg::TooManySettingsEdited}));
}

// Every client keeps using the settings that it has read. So shared settings can be edited only while no other user is
// logged in.
TEST_F(Sessions, SharedSettingsAreEditedAlone) {
  clients = 2;
  {
    const ServeSession serve(anna);
    EXPECT_FALSE(LockRegister(CompanySettings));
    EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::OthersLoggedIn}));
    EXPECT_TRUE(LockRegister(OrderForm));
  }
  clients = 1;
  // `clients` does not count the server's own user, for whom this call runs, so one client is
  // already somebody else. For `anna` below, the one client is herself, and she gets the lock.
  EXPECT_FALSE(LockRegister(CompanySettings)) << "the server's own user is one more";
  EXPECT_TRUE(LockRegister(LockDatesBlock::number)) << "the server checks them, whatever a client has read";
  {
    const ServeSession serve(anna);
    EXPECT_TRUE(LockRegister(CompanySettings));
    clients = 2; // another user has logged in meanwhile
    std::vector<std::byte> settings(FindBlockDesc(CompanySettings)->size);
    // Holding the lock is not enough: the store looks again for other users, and refuses because
    // one has come since.
    EXPECT_NE(StoreEditedSettings(CompanySettings, settings.data(), std::ssize(settings)), 0);
    UnlockRegister(CompanySettings);
  }
  clients = 0;
  EXPECT_TRUE(LockRegister(CompanySettings));
}

TEST_F(Sessions, CursorsHaveNamesOfTheirOwnInEachSession) {
  OpenCursor("customers", 2, "Code");
  SetCursorPosition("customers", 30);
  {
    const ServeSession serve(anna);
    EXPECT_FALSE(GetCursor("customers"));
    // The same name in another session is another cursor, so closing it leaves the one at position
    // 30 alone.
    OpenCursor("customers", 5, "SerNr");
    CloseCursor("customers");
  }
  const auto cursor = GetCursor("customers");
  ASSERT_TRUE(cursor);
  EXPECT_EQ(std::pair(int(cursor->number), cursor->position), std::pair(2, 30));
  OpenCursor("customers", 3, "Code"); // opened again, it starts at position 1
  EXPECT_EQ(GetCursor("customers")->position, 1);

  const std::string tooLong = "a cursor with a long name";
  // Only the first 20 of the 25 characters are kept. `GetCursor` does not shorten the name that it
  // is given, so the full one finds nothing.
  OpenCursor(tooLong, 5, "SerNr");
  EXPECT_FALSE(GetCursor(tooLong));
  EXPECT_TRUE(GetCursor(tooLong.substr(0, 20)));
  // Two cursors are open already, so 0 to 17 fill the twenty places, and 18 and 19 are dropped
  // without a message.
  for (int i = 0; i < 20; i++) OpenCursor(std::to_string(i), 5, "SerNr");
  EXPECT_TRUE(GetCursor("17"));
  EXPECT_FALSE(GetCursor("18")) << "there are twenty";
  for (int i = 0; i < 20; i++) CloseCursor(std::to_string(i));
  CloseCursor("customers");
  CloseCursor(tooLong.substr(0, 20));
}

TEST_F(Sessions, OpeningAndClosing) {
  windowsClose = false;
  EXPECT_FALSE(CloseAllWindowsAndDb());
  EXPECT_TRUE(Exists<CustVc>("ACME"));
  windowsClose = true;
  EXPECT_TRUE(CloseAllWindowsAndDb());
  EXPECT_FALSE(DatabaseIsOpen());
  EXPECT_FALSE(Exists<CustVc>("ACME")) << "without a database nothing is found";
  EXPECT_EQ(CountRecords(CustVc::number), 0);

  const auto open = [&] {
    OpenDatabase(company.screen.folder / "COMPANY.ODB");
    return DatabaseIsOpen();
  };
  userLogsIn = false;
  EXPECT_FALSE(open());
  // The file itself could be opened, so the result is 0 although the company is closed again.
  // Callers have to ask `DatabaseIsOpen` as well.
  EXPECT_EQ(LastOpenResult(), 0);
  userLogsIn = true, usable = false;
  EXPECT_FALSE(open());
  usable = true;
  EXPECT_TRUE(open());
  EXPECT_TRUE(Exists<CustVc>("ACME"));
  EXPECT_GT(databaseSpace.used, 0);
  CloseAllWindowsAndDb();
  OpenDatabase(company.screen.folder / "NONE.ODB");
  EXPECT_EQ(LastOpenResult(), CannotOpen);
}

} // namespace

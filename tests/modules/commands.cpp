// What Print and the menus of the modules' windows ask for.
#include "support/windows.h"

#include "classes/purchase.h"
#include "classes/sales.h"
#include "modules/purchase/door.h"
#include "modules/sales/door.h"
#include "registers/InvoiceVc.h"
#include "registers/SuppPayVc.h"
#include "windows/frame/commands.h"
#include "windows/records/records.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

static std::vector<std::string> asked;
static std::vector<std::string> Asked() { return std::exchange(asked, {}); }

bool PrintDocument(int document, Register, void *record) {
  const auto &invoice = *static_cast<const InvoiceVc *>(record);
  asked.push_back("document " + std::to_string(document) + (invoice.OKFlag ? ", approved" : ""));
  return true;
}

namespace {

template <class T, int Number> ActionResult Note(T &, Recid) {
  asked.push_back("action " + std::to_string(Number) + " on 1 of " + std::to_string(T::number));
  return ActionResult::done;
}

class Commands : public testing::Test {
protected:
  Commands() {
    static const RecordAction actions[] = {
        Action<InvoiceVc>{.number = 11, .run = Note<InvoiceVc, 11>},
        Action<SuppPayVc>{.number = 27, .run = Note<SuppPayVc, 27>},
    };
    AddActions(actions);
    for (const auto commands : {SalesCommands, PurchaseCommands}) AddRecordCommands(commands());
    asked.clear();
  }

  template <class T> Recid store(const T &values) {
    Record<T> record(values);
    EXPECT_EQ(InsertRecord(record), 0);
    return record.id;
  }
  Window open(int windowClass, Recid record) { return OpenWindowOfClass(windowClass, {.record = record}); }

  OpenWindows windows;
};

TEST_F(Commands, PrintAndTheMenuDoWhatTheClassIsFor) {
  InvoiceVc invoice{.SerNr = 1, .OKFlag = 1};
  const Window window = open(InvoiceClass, store(invoice));
  PrintCommand(window);
  EXPECT_THAT(Asked(), ElementsAre("action 11 on 1 of 5"));
  LockRecordForEdit(window);
  PrintCommand(window); // as it stands there, which is no invoice yet
  EXPECT_THAT(Asked(), ElementsAre("document -50"));
  EXPECT_EQ(Shown<InvoiceVc>(window).OKFlag, 1);

  const Window payment = open(SuppPaymentClass, store(SuppPayVc{.SerNr = 1}));
  LockRecordForEdit(payment);
  TellMenuItem(payment, 1);
  EXPECT_THAT(Asked(), IsEmpty());
  EXPECT_EQ(windows.screen.machine.beeps, 1);
}

} // namespace

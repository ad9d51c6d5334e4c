// Which documents and actions are started by the command Print and by the menus of the modules' windows.
#include "support/windows.h"

#include "classes/orders.h"
#include "classes/purchase.h"
#include "classes/sales.h"
#include "modules/purchase/door.h"
#include "modules/sales/door.h"
#include "modules/stock/door.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/ShipVc.h"
#include "registers/SuppPayVc.h"
#include "windows/frame/commands.h"
#include "windows/records/records.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

static std::vector<std::string> asked;
static std::vector<std::string> Asked() { return std::exchange(asked, {}); }

bool PrintDocument(int document, Register number, void *record) {
  const bool isApproved = number == InvoiceVc::number && static_cast<const InvoiceVc *>(record)->OKFlag;
  asked.push_back("document " + std::to_string(document) + (isApproved ? ", approved" : ""));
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
        Action<OrderVc>{.number = 13, .run = Note<OrderVc, 13>},
        Action<ShipVc>{.number = 14, .run = Note<ShipVc, 14>},
        Action<POVc>{.number = 33, .run = Note<POVc, 33>},
        Action<SuppPayVc>{.number = 27, .run = Note<SuppPayVc, 27>},
    };
    AddActions(actions);
    for (const auto commands : {SalesCommands, PurchaseCommands, StockCommands}) AddRecordCommands(commands());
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
  const struct {
    int windowClass;
    Recid record;
    const char *stored, *changed; // what Print starts for a stored record, and for one that is being edited
  } papers[] = {
      {InvoiceClass, store(InvoiceVc{.SerNr = 1, .OKFlag = 1}), "action 11 on 1 of 5", "document -50"},
      {OrderClass, store(OrderVc{.SerNr = 1}), "action 13 on 1 of 7", "document -46"},
      {ShipmentClass, store(ShipVc{.SerNr = 1}), "action 14 on 1 of 8", "document -45"},
      {PurchOrderClass, store(POVc{.SerNr = 1}), "action 33 on 1 of 58", "document -33"},
  };
  for (const auto &[windowClass, record, stored, changed] : papers) {
    const Window window = open(windowClass, record);
    PrintCommand(window);
    EXPECT_THAT(Asked(), ElementsAre(stored));
    LockRecordForEdit(window);
    PrintCommand(window);
    EXPECT_THAT(Asked(), ElementsAre(changed));
  }
  EXPECT_EQ(Shown<InvoiceVc>(FindWindowOfClass(InvoiceClass)).OKFlag, 1);

  const Window payment = open(SuppPaymentClass, store(SuppPayVc{.SerNr = 1}));
  LockRecordForEdit(payment);
  TellMenuItem(payment, 1);
  EXPECT_THAT(Asked(), IsEmpty());
  EXPECT_EQ(windows.screen.machine.beeps, 1);
}

} // namespace

// Old documents of the demo company are cleared away, and what is open stays as it was.
#include "blocks/LockDatesBlock.h"
#include "messages/Reports.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemStatusVc.h"
#include "registers/OpenInvVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/PurchInvVc.h"
#include "registers/ReceiptVc.h"
#include "registers/ShipVc.h"
#include "registers/SuppPayVc.h"
#include "support/books.h"
#include "support/journey.h"
#include "windows/jobs/jobs.h"

#include <gmock/gmock.h>

namespace {

class Clearing : public Journey {
protected:
  template <class... Values> static void note(std::vector<std::string> &lines, const Values &...values) {
    std::string &line = lines.emplace_back();
    ((line += testing::PrintToString(values) + " "), ...);
  }
  static std::vector<std::string> whatIsOpen() {
    std::vector<std::string> lines;
    for (auto &open : Walk<OpenInvVc>()) note(lines, "owed", open->InvNr, open->OpenVal);
    for (auto &invoice : Walk<PurchInvVc>())
      if (!invoice->RestVal.isZero()) note(lines, "to pay", invoice->SerNr, invoice->RestVal);
    for (auto &item : Walk<ItemStatusVc>())
      note(lines, item->ItemCode.str(), item->InStock, item->Reserved, item->OnPurchase);
    for (auto &order : Walk<OrderVc>())
      for (const auto &row : order.rows())
        if (order->OpenFlag) note(lines, "order", order->SerNr, row.Quant, row.ShipOKQty, row.InvoicedQty);
    return lines;
  }
  static std::vector<int> counts() {
    std::vector<int> all;
    for (const Register number : {InvoiceVc::number, ReceiptVc::number, PurchInvVc::number, SuppPayVc::number,
                                  TransactionVc::number, OrderVc::number, GoodsInVc::number, ShipVc::number})
      all.push_back(CountRecords(number));
    return all;
  }
  void clearUpTo(const tLongDate &day, std::string_view numbers = {}) {
    LockDatesBlock dates = Settings<LockDatesBlock>();
    dates.DeletionDate = day;
    StoreSettings(dates);
    RcVc spec{.rn = 22, .SelText1 = numbers};
    spec.Opt1 = spec.Opt2 = spec.Opt3 = spec.Opt4 = spec.Opt5 = spec.Opt6 = spec.Opt7 = spec.Opt8 = 1;
    work({[&] { logIn("demo", "demo"); }, [&] { StartMaintenance(spec); }});
  }
};
IN_BOTH_WAYS(Clearing);

TEST_P(Clearing, TakesOnlyWhatIsFinishedAndOld) {
  makeDemo();
  const auto open = whatIsOpen();
  auto before = counts();
  clearUpTo({});
  EXPECT_EQ(counts(), before) << "without a deletion date";
  for (const tLongDate &day : {D(2026, 6, 30), D(2026, 12, 31)}) {
    clearUpTo(day);
    EXPECT_THAT(counts(), testing::Pointwise(testing::Lt(), before));
    EXPECT_EQ(whatIsOpen(), open);
    before = counts();
  }
  EXPECT_THAT(screen.dialogs.errors, testing::ElementsAre(GetLangText(msg::NothingToDo))) << "without that date";
}

TEST_P(Clearing, TakesNothingByNumbersThatAreMistyped) {
  makeDemo();
  const auto before = counts();
  for (const char *numbers : {"110o:1110", "226.1:2026.9"}) {
    clearUpTo(D(2026, 12, 31), numbers);
    EXPECT_THAT(screen.dialogs.lastError(), testing::EndsWith(numbers));
  }
  EXPECT_EQ(counts(), before);
  clearUpTo(D(2026, 12, 31), "2026.1:2026.9");
  EXPECT_THAT(counts(), testing::Not(testing::ContainerEq(before))) << "transactions have their year before the number";
}

} // namespace

// Two documents are typed at the same time, in two windows. The books have to be as if one document had been entered
// after the other, in either order. Where they cannot be, the program has to ask the user before it stores.
#include "classes/purchase.h"
#include "classes/sales.h"
#include "registers/InvoiceVc.h"
#include "registers/ReceiptVc.h"
#include "registers/SuppPayVc.h"
#include "twolives.h"
#include "windows/frame/commands.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"
#include "windows/window/controls.h"
#include "windows/window/windowrecord.h"

namespace {

struct Typed {
  template <class T, class Field> Typed(Field T::*field, const char *text = "") : place(field), text(text) {}

  FieldPlace place; // a field, or a column of the first row
  const char *text; // empty for a check box, which is ticked
};
struct Work {
  const char *name;
  int windowClass;
  std::vector<Typed> values;
};

const Work bill = {"bill",
                   PurchInvoiceClass,
                   {{&PurchInvVc::VECode, "602"},
                    {&PurchInvVc::InvoiceNr, "900"},
                    {&PurchInvVc::InvTotal, "1250"},
                    {&PurchInvVc::VATVal, "250"},
                    {&PurchInvVc::Row::Account, "6110"},
                    {&PurchInvVc::Row::Sum, "1000"},
                    {&PurchInvVc::OKFlag}}};
const Work works[] = {
    bill,
    {"invoice",
     InvoiceClass,
     {{&InvoiceVc::CustCode, "1001"},
      {&InvoiceVc::Row::ArtCode, "SOCKS"},
      {&InvoiceVc::Row::Quant, "3"},
      {&InvoiceVc::OKFlag}}},
    {"receipt", ReceiptClass, {{&ReceiptVc::PayMode, "B"}, {&ReceiptVc::Row::InvNr, "1212"}, {&ReceiptVc::OKFlag}}},
    {"supplier payment",
     SuppPaymentClass,
     {{&SuppPayVc::PayMode, "B"},
      {&SuppPayVc::Row::InvSerNr, "112"},
      {&SuppPayVc::ApprovedFlag},
      {&SuppPayVc::OKFlag}}},
};

class SideBySide : public TwoLives {
protected:
  struct Outcome {
    Figures figures;
    std::size_t asked = 0;
  };

  static void type(Window window, TestDesktop &screen, const Typed &value) {
    const auto &controls = WindowDefinition(window).controls;
    const auto tick = std::ranges::find(controls, value.place.offset, &ControlItem::offset);
    if (!*value.text) return UseControl(window, static_cast<int>(tick - controls.begin()));
    const int rows = DescribeRecord(WindowRegister(window)).rowsOffset;
    if (value.place.inRows)
      FocusErrorPosition(window, {std::int16_t(rows), 0, std::int16_t(value.place.offset)});
    else
      FocusField(window, FieldOfOffset(window, value.place.offset));
    screen.type(std::string(value.text) + "\t");
  }
  Window enter(const Work &work) {
    const Window window = OpenWindowOfClass(work.windowClass, {.another = true});
    NewRecordInWindow(window);
    for (const Typed &value : work.values) type(window, screen, value);
    return window;
  }
  // Stores the window's record, and answers Yes to every question. If the store is refused, the record is given up.
  void store(Window window) {
    screen.dialogs.answers = {desk::Answer::yes};
    if (!StoreWindowRecord(window)) screen.dialogs.answers = {desk::Answer::no};
    CloseWindowAsk(window);
    screen.dialogs.answers.clear();
  }

  // Types the document `first`, and then `second`. With `isCut`, `first` is stored only after `second`.
  Outcome live(const Work &first, const Work &second, bool isCut) {
    begin([&] {
      makeDemo();
      Work earlier = bill;
      earlier.values[1].text = "777";
      day(12, 28);
      work({[&] { logIn("demo", "demo"); }, [&] { store(enter(earlier)); }}); // gets number 112
    });
    day(12, 28);
    screen.dialogs.questions.clear();
    work({[&] { logIn("demo", "demo"); },
          [&] {
            const Window window = enter(first);
            if (!isCut) store(window);
            store(enter(second));
            if (isCut) store(window);
          }});
    return {books(), screen.dialogs.questions.size()};
  }
};
ALONE(SideBySide);

TEST_P(SideBySide, IsAsOneAfterTheOther) {
  for (const Work &a : works)
    for (const Work &b : works) {
      const Outcome cut = live(a, b, true);
      const std::string differences = Differences(live(a, b, false).figures, cut.figures);
      const bool isTold = cut.asked > 0;
      EXPECT_TRUE(isTold || differences.empty() || Differences(live(b, a, false).figures, cut.figures).empty())
          << a.name << " / " << b.name << "\n"
          << differences;
      const bool paysTwice = a.windowClass == b.windowClass && a.windowClass != InvoiceClass;
      EXPECT_EQ(isTold, paysTwice) << a.name << " / " << b.name;
    }
}

} // namespace

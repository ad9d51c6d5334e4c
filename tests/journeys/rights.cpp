// The demo's seller may not touch the ledger or the system, whichever way he comes there, alone or as a client.
#include "classes/frame.h"
#include "classes/ledger.h"
#include "classes/sales.h"
#include "classes/system.h"
#include "database/records/records.h"
#include "database/records/session.h"
#include "ledger/records/actionnumbers.h"
#include "messages/Common.h"
#include "output/needs.h"
#include "output/report.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/UserVc.h"
#include "support/journey.h"
#include "values/AccessKind.h"
#include "windows/frame/commands.h"
#include "windows/needs.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"

#include <gmock/gmock.h>

namespace {

class Seller : public Journey {
protected:
  Seller() { makeDemo(); }

  // Whether he has just been told so, and nothing else.
  bool wasRefused() { return std::exchange(screen.dialogs.errors, {}) == std::vector{GetLangText(msg::NoRight).str()}; }
  template <class T> static Recid firstOf() {
    Record<T> record;
    ReadNthRecord(T::number, 1, record.buffer(), &record.id);
    return record.id;
  }
};
IN_BOTH_WAYS(Seller);

TEST_P(Seller, MakesNoPersonFromTheListThatAFieldOffers) {
  work({
      [&] { logIn("sales", "sales"); },
      [&] {
        const Window invoice = OpenWindowOfClass(InvoiceClass);
        NewRecordCommand(invoice);
        FocusField(invoice, FieldNumber(invoice, &InvoiceVc::SalesMan));
        screen.press(desk::Key::enter, false, true);
        for (const char *key : {"n", "k"}) {
          screen.type(key, true);
          EXPECT_TRUE(wasRefused()) << key;
        }
        EXPECT_FALSE(FindWindowOfClass(UserClass));
        CloseAllWindows();
      },
  });
}

TEST_P(Seller, SeesNoLedgerBehindAReport) {
  work({
      [&] { logIn("sales", "sales"); },
      [&] {
        ReportDrillDown(0, Link::generalLedger, "1510", 0);
        EXPECT_TRUE(wasRefused());
        EXPECT_FALSE(OpenWindowOfClass(TransactionClass, {.record = 1}));
        EXPECT_TRUE(wasRefused());
        EXPECT_FALSE(FindWindowOfClass(ReportClass));
      },
  });
}

TEST_P(Seller, ChangesNoInvoiceWithoutTheRightToThem) {
  work({
      [&] { logIn("sales", "sales"); },
      [&] {
        const Recid invoices[] = {firstOf<InvoiceVc>()};
        const Window window = OpenWindowOfClass(InvoiceClass, {.record = invoices[0]});
        CurrentSession().rights.push_back({.Kind = AccessKind::window, .Id = InvoiceListClass});
        const std::function<void()> tries[] = {
            [&] { NewRecordInWindow(window); },
            [&] { DuplicateRecordInWindow(window); },
            [&] { LockRecordForEdit(window); },
            [&] { DeleteWindowRecord(window); },
            [&] { RunListOperation(RecordActions::approveInvoice, InvoiceVc::number, invoices); },
            [&] { CreateRecordFrom(CreateFrom::invoiceFromOrder, firstOf<OrderVc>()); },
        };
        for (const auto &attempt : tries) {
          attempt();
          EXPECT_TRUE(wasRefused()) << &attempt - tries;
          EXPECT_EQ(WindowRecordState(window), RecordState::view);
        }
      },
  });
}

} // namespace

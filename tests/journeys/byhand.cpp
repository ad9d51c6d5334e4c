// A user clicks and types as the help says, and sometimes makes a mistake. The tests check what the program does then.
#include "blocks/LockDatesBlock.h"
#include "classes/reports.h"
#include "classes/settings.h"
#include "core/needs.h"
#include "registers/CounterVc.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "registers/OrderVc.h"
#include "registers/PurchInvVc.h"
#include "registers/SupplierVc.h"
#include "support/books.h"
#include "support/journey.h"
#include "windows/frame/commands.h"
#include "windows/frame/shell.h"
#include "windows/jobs/jobs.h"
#include "windows/jobs/specifications.h"
#include "windows/needs.h"
#include "windows/records/fields.h"
#include "windows/window/windowrecord.h"

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

class ByHand : public Journey {
protected:
  void SetUp() override {
    screen.machine.setClock(2026, 12, 7);
    makeCompany();
    enter(Record(CustVc{.Code = "1001", .Name = "Berg Sport", .PayDeal = "30"}));
    enter(Record(CustVc{.Code = "1002", .Name = "Bergs AB", .PayDeal = "30"}));
    enter(Record(SupplierVc{.Code = "501", .Name = "Kaitum Skor AB", .PayTerm = "30", .PurchAcc = "4020"}));
    enter(Record(SupplierVc{
        .Code = "502", .Name = "Norrtextil AB", .Addr1 = "Fabriksgatan 14", .PayTerm = "30", .PurchAcc = "4020"}));
    enter(Record(ItemVc{.Code = "WORK", .Name = "One hour", .Price = 690, .Group = "SERV"}));
  }

  template <class T> static void enter(Record<T> record) { EXPECT_EQ(InsertRecord(record), 0); }

  void begin(std::string_view module, std::string_view list) {
    screen.choose(module);
    screen.choose(list);
    screen.type("n", true);
  }
  void store() { screen.press(desk::Key::enter, true); }
  template <class Field> void click(Field field) {
    const Rect box = InputPlaceAt(shell.current, FieldNumber(shell.current, field))->box;
    screen.click(screen.windows.current(), {(box.left + box.right) / 2, (box.top + box.bottom) / 2});
  }
  void chooseEntry(char navigator, std::string_view entry) { // from the list of reports (r) or documents (d)
    screen.type({&navigator, 1}, true);
    screen.chooseLine(screen.windows.find(screen.windows.current(), desk::ScreenlessControl::list)->id, entry);
  }
  std::string shown() { return screen.windows.window(screen.windows.current()).surface.reading(); }
  std::string told() {
    const std::string last = screen.dialogs.lastError();
    screen.dialogs.errors.clear();
    return last;
  }
};
IN_BOTH_WAYS(ByHand);

TEST_P(ByHand, InvoicesThatWaitAreAskedForByTheirNumbers) {
  work({[&] {
    begin("Sales ledger", "Invoices");
    screen.type("2026-12-07\r1001\r\rwork\r1\r");
    screen.clickText(screen.windows.current(), "Approved");
    store();
    EXPECT_EQ(top(), "Invoice: View");
    chooseEntry('d', "Invoices");
    store();
    EXPECT_THAT(told(), HasSubstr("Type the numbers"));
    EXPECT_EQ(top(), "Invoices");
    screen.type("1:");
    store();
    EXPECT_THAT(told(), IsEmpty());
    EXPECT_EQ(screen.printers.jobs.size(), 1u);
  }});
}

TEST_P(ByHand, TheFirstClickAfterAStoreSelectsAsAnyOther) {
  work({[&] {
    begin("Sales ledger", "Customers");
    screen.type("1003\rFjell Sport\r");
    screen.clickText(screen.windows.current(), "Terms");
    click(&CustVc::CreditLimit);
    screen.type("5000");
    store();
    click(&CustVc::CreditLimit);
    EXPECT_EQ(screen.menus.commandOf("Undo"), 0) << "there is nothing to undo";
    screen.type("80000");
    EXPECT_NE(screen.menus.commandOf("Undo"), 0);
    store();
    EXPECT_EQ(Find<CustVc>("1003")->CreditLimit, 80000);
    click(&CustVc::CreditLimit);
    click(&CustVc::CreditLimit); // the second click puts the cursor into the text
    screen.type("9");
    store();
    EXPECT_GT(Find<CustVc>("1003")->CreditLimit, 80000);
  }});
}

TEST_P(ByHand, APlannedDeliveryIsADay) {
  work({[&] {
    begin("Orders", "Orders");
    screen.type("2026-12-07\r1001\r");
    for (const char *noDay : {"vecka 51", "2026-13-05"}) {
      click(&OrderVc::PlanDel);
      screen.type(noDay);
      store();
      EXPECT_THAT(told(), HasSubstr(noDay));
      EXPECT_EQ(top(), "Order: New");
    }
    screen.type("1218");
    store();
    EXPECT_THAT(told(), IsEmpty());
    for (auto &order : Walk<OrderVc>()) EXPECT_EQ(order->PlanDel, "2026-12-18");
  }});
}

// If the program accepted these mistyped periods, the VAT report would be for a day of 2020, or for the whole year.
TEST_P(ByHand, AMistypedPeriodStaysInItsField) {
  work({[&] {
    screen.choose("General ledger");
    chooseEntry('r', "VAT report");
    for (const char *noPeriod : {"2026-10", "2026-10-01:2026-10-32", "1001:1031:1130"}) {
      screen.type(noPeriod); // replaces the old period, which is selected
      store();
      EXPECT_THAT(told(), testing::AllOf(HasSubstr(noPeriod), testing::EndsWith(DefaultPeriodText().str())));
      EXPECT_EQ(WindowClassOf(shell.current), RepVATReportClass);
    }
    screen.type("2026-10-01:2026-10-31");
    store();
    EXPECT_THAT(told(), IsEmpty());
    EXPECT_NE(WindowClassOf(shell.current), RepVATReportClass);
  }});
}

TEST_P(ByHand, ANewRecordIsNotTheOneShownBefore) {
  work({[&] {
    begin("Purchase ledger", "Purchase invoices");
    const auto type = [&] {
      click(&PurchInvVc::VECode);
      screen.type("502\r");
      click(&PurchInvVc::InvoiceNr);
      screen.type("A-77\r");
    };
    type();
    EXPECT_THAT(told(), IsEmpty());
    click(&PurchInvVc::InvTotal);
    screen.type("1250");
    FocusField(shell.current, CellNumber(shell.current, 0, &PurchInvVc::Row::Sum));
    screen.type("\r"); // Enter fills in what is left of the total
    store();
    EXPECT_EQ(top(), "Purchase invoice: View");
    told();
    screen.type("n", true);
    type();
    EXPECT_THAT(told(), testing::EndsWith("1")) << "he has sent that one already";
    OpenAttachedWindow(shell.current);
    EXPECT_EQ(top(), "Purchase invoice: New") << "a note would be about the other one";
    screen.dialogs.answers = {desk::Answer::no};
  }});
}

TEST_P(ByHand, WhoIsSortedByNameIsAskedForByNameOrCode) {
  const auto report = [&](std::string_view asked) {
    chooseEntry('r', "Supplier list");
    screen.clickText(screen.windows.current(), "By name");
    click(&RcVc::SelText1);
    screen.type(asked);
    store();
    return shown();
  };
  work({[&] {
    screen.choose("Purchase ledger");
    for (const char *asked : {"Norrtextil AB", "norr", "502", "M:N"}) {
      const std::string found = report(asked);
      EXPECT_THAT(found, HasSubstr("Fabriks")) << asked;
      EXPECT_THAT(found, Not(HasSubstr("Kaitum"))) << asked;
    }
  }});
}

TEST_P(ByHand, AListTellsThatItsOrderLeavesSomeOut) {
  for (const auto &[number, supplier, settled] :
       {std::tuple(1, "Kaitum Skor AB", 1), {2, "Norrtextil AB", 0}, {3, "Norrtextil AB", 0}}) {
    Record invoice(PurchInvVc{.SerNr = number, .VEName = supplier, .DueDate = D(2026, 12, 10 * number - 10)});
    invoice->Settled = static_cast<std::int16_t>(settled);
    StoreRecord(invoice);
  }
  work({[&] {
    screen.choose("Purchase ledger");
    screen.choose("Purchase invoices");
    EXPECT_THAT(shown(), HasSubstr("Kaitum"));
    screen.clickText(screen.windows.current(), "Due date (unpaid)");
    EXPECT_THAT(shown(), testing::AllOf(HasSubstr("Norrtextil"), Not(HasSubstr("Kaitum"))));
    screen.type("2026-12-20\r\r"); // finds the invoice, and opens it
    EXPECT_EQ(Shown<PurchInvVc>(shell.current).SerNr, 3);
  }});
}

// The help says to type the same lock date into two fields. Enter goes from one field to the next.
TEST_P(ByHand, AMonthThatWasClosedTakesNoInvoice) {
  work({[&] {
    screen.choose("General ledger");
    OpenWindowOfClass(LockDatesClass);
    screen.type("2026-11-30\r2026-11-30\r");
    store();
    begin("Sales ledger", "Invoices");
    screen.type("2026-11-15\r1001\r\rwork\r1\r");
    screen.clickText(screen.windows.current(), "Approved");
    store();
    EXPECT_THAT(told(), HasSubstr("lock date"));
    screen.dialogs.answers = {desk::Answer::no};
  }});
  EXPECT_EQ(CountRecords(InvoiceVc::number), 0);
}

TEST_P(ByHand, RevertAsksBeforeItThrowsANewDocumentAway) {
  work({[&] {
    begin("Sales ledger", "Invoices");
    const auto revert = [&](std::vector<desk::Answer> answers) {
      screen.dialogs.answers.assign(answers.begin(), answers.end());
      screen.choose("Revert");
      EXPECT_TRUE(screen.dialogs.answers.empty());
    };
    revert({});
    EXPECT_EQ(top(), "Invoices: List") << "there was nothing to lose";
    screen.type("n", true);
    screen.type("\r1001\r");
    revert({desk::Answer::no});
    EXPECT_EQ(Shown<InvoiceVc>(shell.current).CustCode, "1001");
    revert({desk::Answer::yes});
    EXPECT_EQ(top(), "Invoices: List");
  }});
}

TEST_P(ByHand, AReceiptForMoneyIsEmptyUntilTheMoneyIsBooked) {
  enter(Record(CounterVc{.Code = "TRAIN", .AccNumber = "6110"}));
  const auto printed = [&] {
    PrintCommand(shell.current);
    return screen.printers.jobs.back()->pages.back()->reading();
  };
  work({[&] {
    begin("Cash register", "Cash out");
    screen.type("\rC\rtrain\r\r375\r");
    screen.clickText(screen.windows.current(), "Approved");
    EXPECT_THAT(printed(), Not(HasSubstr("375"))) << "it may still be refused";
    store();
    EXPECT_THAT(told(), IsEmpty());
    EXPECT_THAT(printed(), HasSubstr("375"));
  }});
}

TEST_P(ByHand, WhoApprovesManyIsToldOnceWhatStayed) {
  const std::string stayed = "The date lies on or before the lock date (Number 1001, 1003)";
  work({[&] {
    begin("Sales ledger", "Invoices");
    for (const std::string day : {"2026-11-15", "2026-12-07", "2026-11-16"}) {
      screen.type(day + "\r1001\r\rwork\r1\r");
      store();
      screen.type("n", true);
    }
    LockDatesBlock locks{.LedgerLockDate = D(2026, 11, 30), .SubLedgerLockDate = D(2026, 11, 30)};
    StoreSettings(locks);
    RunListOperation(RecordActions::approveInvoice, InvoiceVc::number,
                     std::array{Find<InvoiceVc>(1001).id, Find<InvoiceVc>(1002).id, Find<InvoiceVc>(1003).id});
    EXPECT_TRUE(Find<InvoiceVc>(1002)->OKFlag);
    StartMaintenance({.rn = 8, .SelText1 = "1:"});
    EXPECT_THAT(screen.dialogs.errors, testing::ElementsAre(stayed, stayed));
  }});
}

} // namespace

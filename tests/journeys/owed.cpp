// Reminders, customer statements and interest invoices must ask only for what the customer really owes. This includes
// customers whose payment is still on account or on the wrong invoice. Runs alone, and as the client of a server.
#include "ledger/money/rowsums.h"
#include "ledger/records/newrows.h"
#include "lists/documents.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/receipts.h"
#include "output/medium.h"
#include "registers/CustVc.h"
#include "support/books.h"
#include "support/journey.h"
#include "windows/frame/shell.h"
#include "windows/jobs/jobs.h"
#include "windows/jobs/specifications.h"
#include "windows/records/fields.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

struct Move { // moves a payment to the invoice that it was for
  std::int32_t from = NoInvoice;
  const char *amount = "";
  std::int32_t to = NoInvoice;
};

// A new company asks for a fee of 60.00 with its reminders, and for ten percent of interest from the due date on.
class Owed : public Journey {
protected:
  void SetUp() override {
    screen.machine.setClock(2026, 3, 10);
    makeCompany();
  }

  template <class T> static std::int32_t enter(Record<T> record) {
    EXPECT_EQ(InsertRecord(record), 0);
    return record->SerNr;
  }
  static std::int32_t sell(std::string_view customer, const m4val &amount, const tLongDate &due,
                           std::int16_t kind = InvoiceKind::invoice) {
    auto invoice = NewRecord<InvoiceVc>();
    TakeCustomer(*Find<CustVc>(customer), *invoice);
    invoice->InvType = kind, invoice->OKFlag = 1;
    invoice->InvDate = invoice->TransDate = DateAddDays(due, -20), invoice->PayDate = due;
    AddRow(*invoice,
           {.RowKind = SalesRow::item, .Quant = 1, .Price = amount, .Sum = amount, .SalesAcc = "3105", .VATCode = "0"});
    return enter(invoice);
  }
  static void pay(std::string_view customer, const tLongDate &day, std::vector<std::pair<std::int32_t, m4val>> parts) {
    auto receipt = NewRecord<ReceiptVc>();
    receipt->TransDate = day, receipt->OKFlag = 1;
    for (const auto &[invoice, amount] : parts)
      AddRow(
          *receipt,
          {.RowKind = ReceiptRow::payment, .InvNr = invoice, .PaidDate = day, .CustCode = customer, .RecVal = amount});
    SumRows(*receipt);
    enter(receipt);
  }

  // Prints reminders or statements for one customer, and returns their text. `screen.dialogs.errors` has the messages.
  std::string printed(int document, std::string_view customer) {
    RcVc spec = ProposedSpecification(*std::ranges::find(TheLanguage().documents, document, &JobEntry::number),
                                      Medium::textFile);
    (document == DocType::reminder ? spec.SelText2 : spec.SelText1) = customer;
    if (document == DocType::customerStatement) spec.Opt1 = 0; // with all open invoices
    const std::string file = std::string(customer) + std::to_string(-document) + ".TXT";
    screen.dialogs.files = {file};
    StartReport(spec);
    if (!std::filesystem::exists(screen.folder / file)) return "";
    const std::string text = screen.folder.read(file);
    std::filesystem::remove(screen.folder / file);
    return text;
  }

  // Types the receipt that moves the money: a negative row, and a row for the right invoice.
  void moveMoney(std::string_view customer, const Move &move) {
    screen.choose("Sales ledger");
    screen.choose("Receipts");
    screen.type("n", true);
    const auto type = [&](int row, auto column, std::string_view text) {
      EXPECT_TRUE(FocusField(shell.current, CellNumber(shell.current, row, column)));
      screen.type(std::string(text) + "\r");
    };
    using Row = ReceiptVc::Row;
    if (move.from == NoInvoice)
      type(0, &Row::CustCode, customer);
    else
      type(0, &Row::InvNr, std::to_string(move.from));
    type(0, &Row::RecVal, "-" + std::string(move.amount));
    type(1, &Row::InvNr, std::to_string(move.to));
    screen.clickText(screen.windows.current(), "Approved");
    screen.press(desk::Key::enter, true);
    EXPECT_EQ(top(), "Receipt: View");
    screen.closeWindow(screen.windows.current());
  }

  static m4val interestOf(std::string_view customer) {
    m4val sum;
    for (auto &invoice : Walk(InvoiceVc::By::CustCode, Str<20>(customer)))
      if (invoice->InvType == InvoiceKind::interest) sum += invoice->Total;
    return sum;
  }
};
IN_BOTH_WAYS(Owed);

// Reminders and statements are printed on 10 March. Then the money is moved to the right invoices, and the interest of
// February and March is invoiced.
TEST_P(Owed, IsWhatTheyWouldSayThemselves) {
  const tLongDate due = D(2026, 2, 10);
  const struct {
    const char *customer;
    std::function<Move(const char *customer)> life;
    bool isReminded, isNamed; // isNamed: in the message on money to move
    const char *total;        // on his statement, "" where he gets none
    m4val interest;
  } lives[] = {
      {"I-OWE-THAT",
       [&](auto me) {
         sell(me, 90000, due);
         return Move();
       },
       true, false, "90000,00", 0},
      {"PAID-BOTH-AT-ONCE",
       [&](auto me) {
         const auto first = sell(me, 222500, due), second = sell(me, 333750, due);
         pay(me, D(2026, 2, 9), {{first, 556250}});
         return Move{first, "333750", second};
       },
       false, true, "", 0},
      {"PAID-BEFOREHAND",
       [&](auto me) {
         const auto february = sell(me, 80000, D(2026, 2, 1)), march = sell(me, 80000, D(2026, 3, 1));
         pay(me, D(2026, 1, 30), {{february, 80000}, {NoInvoice, 80200}});
         return Move{NoInvoice, "80000", march};
       },
       false, true, "-200,00", 0},
      {"WAS-CREDITED",
       [&](auto me) {
         const auto note = sell(me, 90000, due, InvoiceKind::credit);
         return Move{note, "90000", sell(me, 90000, due)};
       },
       false, true, "", 0},
      {"PAID-A-PART",
       [&](auto me) {
         const auto small = sell(me, 10000, due);
         sell(me, 90000, due);
         pay(me, D(2026, 2, 9), {{small, 30000}});
         return Move();
       },
       true, true, "70000,00", 0},
      {"FOUR-DAYS-LATE",
       [&](auto me) {
         pay(me, D(2026, 2, 14), {{sell(me, 90000, due), 90000}});
         return Move();
       },
       false, false, "", "98.63"_m},
      {"LATE-AND-REMINDED",
       [&](auto me) {
         const auto invoice = sell(me, 90000, due);
         screen.machine.setClock(2026, 2, 16);
         EXPECT_NE(printed(DocType::reminder, me), "");
         screen.machine.setClock(2026, 3, 10);
         pay(me, D(2026, 2, 20), {{invoice, 90000}});
         return Move();
       },
       false, false, "", "306.58"_m},
  };
  const auto has = [](const std::string &text, std::string_view part) { return text.find(part) != text.npos; };
  work({[&] {
    for (const auto &[customer, life, isReminded, isNamed, total, interest] : lives) {
      SCOPED_TRACE(customer);
      Record known(CustVc{.Code = customer, .OnAccount = 1, .InterestFlag = 1, .RemindFlag = 1});
      ASSERT_EQ(InsertRecord(known), 0);
      const Move move = life(customer);
      screen.dialogs.errors.clear();
      EXPECT_EQ(has(printed(DocType::reminder, customer), "Please pay"), isReminded);
      const std::string said = screen.dialogs.errors.empty() ? "" : screen.dialogs.errors.at(0);
      EXPECT_EQ(has(said, customer), isNamed) << said;
      EXPECT_LE(screen.dialogs.errors.size(), 1u);

      const std::string statement = printed(DocType::customerStatement, customer);
      EXPECT_EQ(statement.empty(), std::string_view(total).empty());
      EXPECT_THAT(statement, HasSubstr(total));
      EXPECT_EQ(has(statement, "Please pay"), isReminded) << statement;
      if (move.to != NoInvoice) moveMoney(customer, move);
    }
    for (const int month : {2, 3})
      StartMaintenance(
          {.rn = 4, .SelDate1 = D(2026, month, 1), .SelDate2 = DateAddDays(D(2026, month + 1, 1), -1), .Opt2 = 1});
  }});
  for (const auto &life : lives) EXPECT_EQ(interestOf(life.customer), life.interest) << life.customer;
}

} // namespace

// Text commands, sent to a real server in a second process.
#include "app/wiring.h"
#include "database/engine/engine.h"
#include "database/records/database.h"
#include "database/records/records.h"
#include "database/records/rules.h"
#include "ledger/books/balances.h"
#include "ledger/money/amounts.h"
#include "ledger/stock/quantities.h"
#include "messages/Common.h"
#include "messages/Editing.h"
#include "messages/Records.h"
#include "modules/sales/documentdata.h"
#include "registers/CustStatVc.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "registers/POVc.h"
#include "registers/PurchInvVc.h"
#include "registers/RecipeVc.h"
#include "registers/SuppPayVc.h"
#include "registers/SupplierVc.h"
#include "registers/UserVc.h"
#include "support/callers.h"
#include "support/fuzz.h"
#include "support/journey.h"
#include "values/InvoiceKind.h"
#include "values/ItemKind.h"

#include <csignal>
#include <gmock/gmock.h>
#include <regex>
#include <sys/resource.h>

using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

// In the requests and replies below, a comma stands for a TAB and a bar for a CR. The tag of each request is left out.
class Shop : public TextCaller {
public:
  // The result of the login is not looked at here. An empty login leaves the connection a
  // stranger's, whose commands are refused with 5.
  explicit Shop(int port, std::string_view login = "demo|demo") : TextCaller(port) {
    if (!login.empty()) say("LOGIN|" + std::string(login));
  }

  // Puts the tag T behind the command word, so "REMOVE|CustView|12" becomes
  // "REMOVE|T|CustView|12". A command without a bar, such as LOGOUT, gets it at its end, because
  // min() turns npos into the size. The tag has to go in first, while the bars are still there to
  // be found. A comma or bar cannot be sent as itself.
  static std::string request(std::string text) {
    text.insert(std::min(text.find('|'), text.size()), "|T");
    std::ranges::replace(text, ',', '\t');
    std::ranges::replace(text, '|', '\r');
    return text + '\r';
  }
  // Undoes what request() does, and checks the frame of the reply: the tag line of three
  // characters in front, and a CR and two zero bytes at the end.
  std::string say(const std::string &text) {
    std::string reply = ask(request(text));
    EXPECT_TRUE(reply.starts_with("T\t\r") && reply.ends_with(std::string_view("\r\0\0", 3))) << reply;
    // This has to come before the TABs become commas, or decimal commas could not be told from the
    // ends of fields.
    std::ranges::replace(reply, ',', '.'); // the company has a decimal comma
    std::ranges::replace(reply, '\t', ',');
    std::ranges::replace(reply, '\r', '|');
    // Of the 5 characters taken off, 3 are the tag line and 2 the zero bytes. The last CR stays,
    // as the bar at the end.
    return reply.substr(3, reply.size() - 5);
  }
  // The number that begins the reply: stoi stops at the first comma, so "-1,,|,|" gives -1.
  int status(const std::string &text) { return std::stoi(say(text)); }
};

// In a pattern, `*` stands for the rest of a line, and `#` for a number.
MATCHER_P(Reads, pattern, std::string("reads ") + pattern) {
  // The pattern is turned into a regular expression. Only the star, the number sign and the bar
  // are translated; other characters keep their meaning there, so "(1,*|)+" stands for one or more
  // rows that begin with 1, and a dot fits any character.
  std::string expression;
  for (const char c : std::string_view(pattern))
    expression += c == '*' ? "[^|]*" : c == '#' ? "[0-9]+" : c == '|' ? "\\|" : std::string(1, c);
  // regex_match wants the whole reply to fit, not just a part of it, so a pattern has to account
  // for the end as well.
  return std::regex_match(arg, std::regex(expression));
}

class TextCommands : public Journey {
protected:
  TextCommands() { makeDemo(); }

  // Hands the database over to a server process, so this process has to close it first. Tests
  // store the records they need before this call, and open the database again only after
  // server->stop(). The server starts with the time of the simulated clock, so a test that needs a
  // certain day sets it before.
  int serve() {
    CloseAllWindowsAndDb();
    ForgetRules(); // the server process adds all rules itself
    return server.emplace(database, screen.machine.now()).textPort();
  }
  // Stores an item together with its stock. A recipe makes it an item made of components, whose
  // own stock says nothing about how many can be delivered.
  static void addItem(std::string_view code, int inStock, int reserved, std::string_view recipe = {}) {
    Record<ItemVc> item;
    *item = {
        .Code = code, .ItemType = recipe.empty() ? ItemKind::stocked : ItemKind::madeOfComponents, .Recipe = recipe};
    StoreRecord(item);
    Record<ItemStatusVc> stock;
    *stock = {.InStock = inStock, .Reserved = reserved, .ItemCode = code};
    StoreRecord(stock);
  }
};
INSTANTIATE_TEST_SUITE_P(, TextCommands, testing::Values(JourneyWay::asClient), testing::PrintToStringParamName());

TEST_P(TextCommands, AreAnsweredAsDescribed) {
  // These numbers lead to the reply to shipablestatus below. Of B, 10 - 2 reserved = 8 are free,
  // and the first row takes 5, which leaves 3 for the second. The 9 pieces of A are enough for 4
  // whole AA at 2 each, and after 3 of them 1 is left.
  addItem("A", 9, 0);
  addItem("B", 10, 2);
  addItem("AA", 0, 0, "AA");
  Record<RecipeVc> recipe;
  recipe->Code = "AA";
  AddRow(*recipe, {.ItemCode = "A", .UseQty = 2});
  StoreRecord(recipe);

  // All pairs go through one connection in this order, and later ones rely on earlier ones: the
  // cursor finds the W1 and W2 stored before it, and MAXCURSOR fails with 5 after LOGOUT. A reply
  // begins with its status, which is -1 when a command was carried out. The third value after
  // STORE says whether an existing record may be replaced: W1,Bea with 0 is refused with 5, while
  // W2,Dan with 1 takes the place of Cia.
  const std::pair<const char *, const char *> talk[] = {
      {"STORE|CustView,0,0|W1,Ada", "5,,|,|"},
      {"LOGIN|demo|wrong", "5,,|Login failed,|0,|demo,|"},
      {"login|demo|demo", "-1,,|,|1,|DEMO,|"},
      {"NOTHING", "-1,,|,|"},

      {"STORE|CustView,0,0|W1,Ada", "-1,,0,0,0,0,|,|#,|W1,Ada,*||"},
      {"STORE|CustVc,0,0|W1,Bea", "5,,0,0,0,0,|,|#,|W1,Bea,*||"},
      {"STORE|Custview,0,0|W2,Cia", "-1,*|,|#,|W2,Cia,*||"},
      {"STORE|CustView,0,1|W2,Dan", "-1,*|,|#,|W2,Dan,*||"},
      {"STORE|InvoiceView,1,0|,NOBODY", "#,*,-1,#,0,0,|*|-1,|*|*|*|*||"},
      {"STORE|View,0,0|W3", "3,,0,0,0,0,|,|-1,|"},
      {"STORE|CompanyBlock,0,0|W3", "3,,0,0,0,0,|,|-1,|"},
      {"REMOVE|CustView|999999", "5,,|,|"},
      {"REMOVE|NoView|1", "3,,|,|"},

      {"OPENCURSOR|c|CustView,0|Code,1|1|W", "-1,,|,|#,|W1,Ada,*||"},
      {"NEXTCURSOR|c|1,2", "-1,,|,|#,|W2,Dan,*||-1,|"},
      {"NEXTCURSOR|c|0,2", "5,,|,|-1,|-1,|"},
      {"NEXTCURSOR|c|-1,3", "5,,|,|-1,|-1,|#,|W2,Dan,*||"},
      {"NEXTCURSOR|c|7,1", "5,,|,|-1,|"},
      {"SETCURSOR|c|0", "-1,,|,|"},
      {"NEXTCURSOR|c|1,0", "-1,,|,|#,|1001,*||"},
      {"MAXCURSOR|c", "0,,|,|#,1,|"},
      {"OPENCURSOR|c|CustView,0|Name,9|-1|,Dao", "-1,,|,|#,|W2,Dan,*||"},
      {"OPENCURSOR|c|CustView,0|Code,1|0|W", "5,,|,|-1,|*||"},
      {"OPENCURSOR|c|OrderView,1|SerNr,1|1|", "-1,,|,|#,|1001,*|*|*|*|(1,*|)+|"},
      {"OPENCURSOR|d|CustView,0|Nokey,1|1|", "3,,|,|-1,|"},
      {"CLOSECURSOR|c", "-1,,|,|"},
      {"NEXTCURSOR|c|1,1", "3,,|,|-1,|"},

      {"EXECUTECOMMAND|shipablestatus|b,5|B,5|AA,3|AA,3|NONE,1",
       "-1,,0,0,0,0,|,|B,8.00|B,3.00|AA,4.00|AA,1.00|NONE,||"},
      {"EXECUTECOMMAND|GETITEMPRICEDISC|TENT3,W1,2",
       "-1,*|,|0,TENT3,2.00,4240.00,0.00,,3001,0.00,0.00,0.00,,2460.00,0.00,Tent for three,1,,,0.00,|"},
      {"EXECUTECOMMAND|GETITEMPRICEDISC|TENT3,NOBODY,2", "3,*|,||"},
      {"EXECUTECOMMAND|OTHER", "3,*|,||"},

      {"LOGOUT", "-1,,|,|"},
      {"MAXCURSOR|c", "5,,|,|"},
  };
  // No login here, because the first request has to be refused for the lack of one.
  Shop shop(serve(), "");
  for (const auto &[request, reply] : talk) EXPECT_THAT(shop.say(request), Reads(reply)) << request;
}

TEST_P(TextCommands, StoreWhatTheyHaveReadAndCountItOnce) {
  Shop shop(serve());
  // The quantity begins at character 19: the lines "-1,,0,0,0,0,|,|" take 15 and "MAT," takes 4.
  // stoi leaves out the decimals.
  const auto shippable = [&] { return std::stoi(shop.say("EXECUTECOMMAND|SHIPABLESTATUS|MAT,1").substr(19)); };
  // Takes off the lines with the status, the message and the record's id, so that what is left can
  // be sent back as the record of a STORE.
  const auto recordOf = [](const std::string &reply) {
    return std::regex_replace(reply, std::regex("^([^|]*\\|){3}"), "");
  };
  // The id stands behind the message line, which is empty when all went well; hence the search for
  // "|,|".
  const auto idOf = [](const std::string &reply) {
    return std::to_string(std::stoi(reply.substr(reply.find("|,|") + 3)));
  };
  const int before = shippable();
  // The order has 3 of MAT, which must lower what can be shipped by 3.
  const std::string stored = shop.say("STORE|OrderView,1,0|,2026-02-02,20|1003|||1,MAT,3,,420,1260,,,,,,,,,1");
  ASSERT_THAT(stored, StartsWith("-1,"));
  EXPECT_EQ(shippable(), before - 3);
  // Sending back exactly what was read has to give the same reply, id included. The 3 pieces of
  // the old version must be released before the new ones are reserved, or they would count twice.
  EXPECT_EQ(shop.say("STORE|OrderView,1,1|" + recordOf(stored)), stored);
  EXPECT_EQ(shippable(), before - 3);

  const std::string user = shop.say("OPENCURSOR|u|UserView,0|UserCode,1|0|DEMO");
  // Three replies are searched at once: to reading a user, to storing the same user again, and to
  // storing a new one. None may show a password in any form.
  EXPECT_THAT(user + shop.say("STORE|UserView,0,1|" + recordOf(user)) + shop.say("STORE|UserView,0,0|NEW,Name,secret"),
              testing::AllOf(Not(HasSubstr("$")), Not(HasSubstr("secret"))));
  // The password that was sent as plain text has to work at the next login.
  EXPECT_EQ(shop.status("LOGIN|NEW|secret"), -1);
  // DEMO was stored above from a reply without its password, so this shows that the old password
  // was kept and not emptied.
  EXPECT_EQ(shop.status("LOGIN|demo|demo"), -1);

  const std::string id = idOf(shop.say("STORE|CustView,0,0|W1,Ada"));
  // An id counts only within its own register: that of a customer removes no item.
  EXPECT_EQ(shop.status("REMOVE|ItemView|" + id), 5);
  EXPECT_EQ(shop.status("REMOVE|CustView|" + id), -1);
  // The cursor looks for the code of the customer just removed and must no longer find it.
  EXPECT_EQ(shop.status("OPENCURSOR|c|CustView,0|Code,1|0|W1"), 5);
}

TEST_P(TextCommands, ReplaceNothingThatSomebodyEdits) {
  Shop shop(serve());
  const std::string stored = shop.say("STORE|CustView,0,0|W1,Ada");
  const int id = std::stoi(stored.substr(stored.find("|,|") + 3));
  // A second client, with the protocol of the windows, locks the customer as if it were open in a
  // window there.
  WireCaller anna(server->port(), "demo", "demo");
  ASSERT_EQ(anna.ask(RequestCode::lockAndRead, CustVc::number, id).message, ReplyStatus::noMessage);
  EXPECT_EQ(shop.status("STORE|CustView,0,1|W1,Bea"), msg::BeingEdited);
  // Once the lock is gone, the same command that was refused goes through, so the refusal left
  // nothing behind.
  anna.ask(RequestCode::unlock, CustVc::number, id);
  EXPECT_EQ(shop.status("STORE|CustView,0,1|W1,Bea"), -1);
}

TEST_P(TextCommands, LeaveTheMonthsOfBalancesAndStatistics) {
  // This has to come before serve(), which passes the time of the clock on to the server.
  screen.machine.setClock(2026, 2, 2);
  // The sum has to be read before serve() closes the database in this process.
  const m4val before = AccountSums({.account = "1510"}).upTo({31, 12, 2030}).net();
  Shop shop(serve());
  // The first two requests replace an account's balances and a customer's statistics with records
  // that give only the key. The months that are stored there have to survive this.
  for (const char *request : {"STORE|BalanceView,0,1|1510", "STORE|CustStatView,0,1|1003", "STORE|CustView,0,0|W1,Ada",
                              "STORE|CustStatView,0,0|W1", // statistics without any months
                              "STORE|InvoiceView,1,0|,2026-02-02|W1|||1,,1,,100,100,,,,,,,,1"})
    EXPECT_EQ(shop.status(request), -1) << request;
  EXPECT_EQ(server->stop(), 0);

  JoinTables();
  ASSERT_EQ(D4OpenDatabase(database), 0);
  ASSERT_TRUE(InitDatabaseSession());
  auto invoice = FindLast(InvoiceVc::By::CustCode, Str<20>("W1"));
  // The invoice was stored by the server without approval; it is approved here, in this process,
  // so that it is added to the balance.
  invoice->OKFlag = 1;
  ASSERT_EQ(UpdateRecord(invoice), 0);
  // The balance is the old one plus this invoice. Had the command emptied the months, the old part
  // would be missing.
  EXPECT_EQ(AccountSums({.account = "1510"}).upTo({31, 12, 2030}).net(), before + invoice->Total);
  // W1 got its statistics without any months, and the approval has to be able to add some all the
  // same.
  EXPECT_TRUE(Find<CustStatVc>(Str<20>("W1"))->Cells);
}

// Fields that a command leaves empty are filled in as a window does it, whatever the order of the fields. Values that
// the command gives are kept.
TEST_P(TextCommands, WorkOutWhatAShopLeavesOut) {
  // The price is for 100 pieces, so 1000 screws cost 1000 / 100 * 80 = 800.
  Record<ItemVc> screws;
  *screws = {.Code = "SCREW", .Name = "Screw", .Price = 80, .PriceQty = 100};
  StoreRecord(screws);
  Shop shop(serve());
  // Stores the same order with three rows in two layouts: that of today's text files, and that of the register's
  // description.
  const auto numberOf = [&](const std::string &request) {
    // The number of the new record is the first field of its first line, which follows the three
    // lines taken off here.
    const std::string reply = shop.say(request);
    EXPECT_THAT(reply, StartsWith("-1,"));
    return std::stoi(std::regex_replace(reply, std::regex("^([^|]*\\|){3}"), ""));
  };
  // In each order the first row leaves out the price, the second gives it but leaves out the kind
  // of row, and the third has neither. The layouts differ in where the customer stands and in a
  // field before the price.
  const std::int32_t orders[] = {numberOf("STORE|OrderView,1,0|,2026-02-02|1003|||1,SCREW,1000|,SCREW,1000,,80|,MAT,2"),
                                 numberOf("STORE|OrderView,0,0|,2026-02-02,1003|1,SCREW,1000|,SCREW,1000,80|,MAT,2")};
  // The price of 100 is in euros, so the invoice needs the exchange rate of the euro.
  const std::string toCurrency(31, ',');
  // The customer is field 3, and 31 commas further on is field 34, the currency.
  const std::int32_t inEuros = numberOf("STORE|InvoiceView,0,0|,2026-02-02,1003" + toCurrency + "EUR|1,WORK,1,100");
  EXPECT_EQ(server->stop(), 0);

  JoinTables();
  ASSERT_EQ(D4OpenDatabase(database), 0);
  ASSERT_TRUE(InitDatabaseSession());
  // Both layouts have to lead to the same order, so the same checks run for both.
  for (const std::int32_t number : orders) {
    const auto order = Find<OrderVc>(number);
    const auto customer = Find<CustVc>(order->CustCode);
    // Only the code of the customer was sent; the name and the terms have to come from the
    // customer's record.
    EXPECT_EQ(order->Addr0, customer->Name);
    EXPECT_EQ(order->PayDeal, customer->PayDeal);
    ASSERT_EQ(order.rows().size(), 3u);
    for (const int row : {0, 1}) {
      // The second row was sent without a kind and has to get the same one as the first.
      EXPECT_EQ(order.rows()[row].RowKind, 1);
      EXPECT_EQ(order.rows()[row].Sum, 800) << "80 for a hundred";
      EXPECT_EQ(order.rows()[row].VATCode, "1");
    }
    // The price of MAT was not sent and is taken from the item.
    EXPECT_GT(order.rows()[2].Price, 0);
    EXPECT_GT(order->Total, order->NetSum);
  }
  const auto invoice = Find<InvoiceVc>(inEuros);
  // The rate has to be that of the invoice's own date.
  EXPECT_EQ(invoice->ExchRate, GetExchangeRate("EUR", invoice->InvDate));
  EXPECT_FALSE(invoice->PayDate.empty());
}

TEST_P(TextCommands, WorkOutWhatIsLeftOutOfPurchases) {
  // Unlike in the test above, the item has no sales price here.
  Record<ItemVc> screws;
  *screws = {.Code = "SCREW", .Name = "Screw", .PriceQty = 100};
  StoreRecord(screws);
  Record<SupplierVc> supplier;
  *supplier = {.Code = "EUROPA", .Name = "Europa", .PayTerm = "30", .VATKind = 1, .CurncyCode = "EUR"};
  StoreRecord(supplier);
  Shop shop(serve());
  // Two orders that differ only in the price: the first leaves it out, the second says 80. This
  // decides about the currency below.
  EXPECT_THAT(shop.say("STORE|POView,0,0|,EUROPA|1,,,SCREW,1000"), StartsWith("-1,"));
  EXPECT_THAT(shop.say("STORE|POView,0,0|,EUROPA|1,,,SCREW,1000,,80"), StartsWith("-1,"));
  EXPECT_THAT(shop.say("STORE|PurchInvView,1,0|,2026-02-02,125,,E-1,,,EUROPA|1,,4010,,,125"), StartsWith("-1,"));
  EXPECT_EQ(server->stop(), 0);

  JoinTables();
  ASSERT_EQ(D4OpenDatabase(database), 0);
  ASSERT_TRUE(InitDatabaseSession());
  // FindLast gives the second order, the one with a price; the first has the number before it.
  const auto order = FindLast(POVc::By::VECode, Str<20>("EUROPA"));
  ASSERT_TRUE(order);
  EXPECT_EQ(order->VEName, "Europa");
  EXPECT_EQ(order->NetSum, 800) << "80 for a hundred";
  EXPECT_TRUE(order->CurncyCode.empty()) << "amounts without a currency are in home currency";
  // Without a price in the command, the currency of the supplier is taken over.
  EXPECT_EQ(Find<POVc>(order->SerNr - 1)->CurncyCode, "EUR");
  EXPECT_FALSE(order.rows()[0].VATCode.empty());
  const auto invoice = FindLast(PurchInvVc::By::VECode, Str<20>("EUROPA"));
  ASSERT_TRUE(invoice);
  EXPECT_EQ(invoice->ExchRate, GetExchangeRate("EUR", invoice->InvDate));
  // The supplier's term is 30 days: 26 days from 2 February to the 28th, and 4 more, make 4 March.
  EXPECT_EQ(invoice->DueDate, (tLongDate{4, 3, 2026}));
  // The command gives one date only, and the other one follows it.
  EXPECT_EQ(invoice->TransDate, invoice->InvDate);
}

TEST_P(TextCommands, RefuseWhatTheyCannotReadWhole) {
  Shop shop(serve());
  // Each record has one value that can be read in part but not as a whole, or that does not exist,
  // such as 31 February. Reading "80x" as 80 would store a wrong price without a word, so the
  // whole record is refused and the reply names the field and its text.
  const struct {
    const char *record, *named;
  } cases[] = {
      {",2026-02-02|1003|||1,MAT,two", "Quant two"},        {",2026-02-02|1003|||1,MAT,1.234.5", "Quant 1.234.5"},
      {",2026-02-31|1003|||1,MAT,2", "OrdDate 2026-02-31"}, {",2026-02-02|1003|||1,MAT,2,,80x", "Price 80x"},
      {",2026-02-02|1003|||one,MAT,2", "RowKind one"},
  };
  for (const auto &[record, named] : cases)
    EXPECT_THAT(shop.say("STORE|OrderView,1,0|" + std::string(record)),
                testing::AllOf(StartsWith("7302,"), HasSubstr(named)));
  // A minus sign is no mistake: a returned quantity is stored, and comes back as it was sent.
  const std::string returned = shop.say("STORE|OrderView,1,0|,2026-02-02|1003|||1,WORK,-2");
  EXPECT_THAT(returned, testing::AllOf(StartsWith("-1,"), HasSubstr("WORK,-2")));
}

TEST_P(TextCommands, KeepACreditNoteWithoutDueDateWhatItIs) {
  Shop shop(serve());
  // The 15th field is InvType, and 3 there means a credit note.
  const std::string stored = shop.say("STORE|InvoiceView,1,0|,2026-02-02" + std::string(13, ',') + "3|1003|||");
  ASSERT_THAT(stored, StartsWith("-1,"));
  const int number = std::stoi(std::regex_replace(stored, std::regex("^([^|]*\\|){3}"), ""));
  EXPECT_EQ(server->stop(), 0);
  JoinTables();
  ASSERT_EQ(D4OpenDatabase(database), 0);
  ASSERT_TRUE(InitDatabaseSession());
  const auto creditNote = Find<InvoiceVc>(number);
  EXPECT_EQ(creditNote->InvType, InvoiceKind::credit);
  // The date was left out and is worked out, but this must not change the kind of the invoice.
  EXPECT_FALSE(creditNote->PayDate.empty());
}

// The invoice has a price of 200 with 10% discount, so 180 was paid. A credit note that sends 180 as the price gets no
// further discount.
TEST_P(TextCommands, CreditWhatWasPaid) {
  screen.machine.setClock(2026, 2, 2);
  // The invoice is stored here, before the server starts, since the credit notes need its number.
  auto invoice = NewRecord<InvoiceVc>();
  TakeCustomer(*Find<CustVc>("1003"), *invoice);
  invoice->OKFlag = 1;
  AddRow(*invoice, {.RowKind = 1,
                    .ArtCode = "WORK",
                    .Quant = 1,
                    .Price = 200,
                    .Sum = 180,
                    .vRebate = 10,
                    .SalesAcc = GetItemSalesAccount("WORK", 0),
                    .VATCode = "1"});
  ASSERT_EQ(InsertRecord(invoice), 0) << testing::PrintToString(screen.dialogs.errors);
  Shop shop(serve());
  std::vector<int> numbers;
  // A price of 180 is what was paid and stays so. 200 is the price before discount, so the 10% of
  // the invoice are taken off: 180. A discount in the command goes before that of the invoice: 200
  // less 15% is 170, and 180 with 0 stays 180.
  for (const char *priceAndDiscount : {"180", "200", "200,,15", "180,,0"}) {
    // The first row is of kind 3 and names the invoice that is credited; the goods come in the row
    // after it.
    const std::string stored =
        shop.say("STORE|InvoiceView,1,0|,2026-02-02" + std::string(13, ',') + "3|1003|||3,,,,,," +
                 std::to_string(invoice->SerNr) + "|1,WORK,1,," + priceAndDiscount);
    ASSERT_THAT(stored, StartsWith("-1,"));
    numbers.push_back(std::stoi(std::regex_replace(stored, std::regex("^([^|]*\\|){3}"), "")));
  }
  EXPECT_EQ(server->stop(), 0);
  JoinTables();
  ASSERT_EQ(D4OpenDatabase(database), 0);
  ASSERT_TRUE(InitDatabaseSession());
  std::vector<m4val> sums;
  // Row 0 is the reference to the invoice, so the sum is in row 1.
  for (const int number : numbers) sums.push_back(Find<InvoiceVc>(number).rows()[1].Sum);
  EXPECT_THAT(sums, testing::ElementsAre(180, 180, 170, 180));
}

TEST_P(TextCommands, RemoveAsAWindowDoes) {
  Record<InvoiceVc> approved;
  // The id is needed as well as the record, because REMOVE names a record by its id.
  ReadNthRecord(InvoiceVc::number, 1, approved.buffer(), &approved.id);
  std::int32_t paid = 0;
  // Only invoices in home currency are taken, so that the payment below can have the same amount
  // as the rest. The last one that fits is used.
  for (auto &invoice : Walk(PurchInvVc::By::DueDate, std::int16_t{0})) // the invoices that are not fully paid
    if (invoice->CurncyCode.empty() && invoice->RestVal > 0) paid = invoice->SerNr;
  const m4val owed = Find<PurchInvVc>(paid)->RestVal;
  auto payment = NewRecord<SuppPayVc>();
  payment->PayMode = "B";
  payment->TransDate = Today();
  // The payment covers the whole rest, which therefore falls to 0, and has to come back when the
  // payment is removed.
  AddRow(*payment, {.RowKind = 1, .InvSerNr = paid, .Sum = owed});
  ASSERT_EQ(InsertRecord(payment), 0);
  ASSERT_EQ(Find<PurchInvVc>(paid)->RestVal, 0);

  Shop shop(serve());
  // An approved invoice has to stay, as the status says and as the database shows after the server
  // has stopped.
  EXPECT_EQ(shop.status("REMOVE|InvoiceView|" + std::to_string(approved.id)), msg::RecordNeeded);
  EXPECT_EQ(shop.status("REMOVE|SuppPayView|" + std::to_string(payment.id)), -1);
  EXPECT_EQ(server->stop(), 0);
  ASSERT_EQ(D4OpenDatabase(database), 0);
  EXPECT_TRUE(Exists<InvoiceVc>(approved->SerNr) && !Exists<SuppPayVc>(payment->SerNr));
  EXPECT_EQ(Find<PurchInvVc>(paid)->RestVal, owed);
}

TEST_P(TextCommands, TellThatTheDiskIsFull) {
  const int port = [&] { // the server process inherits this limit on the size of files
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Leaves room for 20000 more bytes. The hard limit stays as it was, since a process without
    // special rights could not raise it again.
    const rlimit full{std::filesystem::file_size(database) + 20000, before.rlim_max};
    // By default this signal ends a process that writes beyond the limit. When it is ignored, the
    // write fails with an error instead, and a child process inherits that too.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    const int port = serve();
    // The limit and the handler are put back at once, so that they hold for the server but not for
    // the tests that follow.
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    return port;
  }();
  Shop shop(port);
  std::string reply = "-1";
  // Each customer has a new code, so a refusal does not come from a duplicate. The limit of 5000
  // ends the loop if the disk never seems full.
  for (int code = 0; code < 5000 && reply.starts_with("-1"); code++)
    reply = shop.say("STORE|CustView,0,0|W" + std::to_string(code) + ",Ada");
  EXPECT_THAT(reply, testing::AllOf(StartsWith(std::to_string(msg::NotStored)), HasSubstr("The disk is full")));
}

TEST_P(TextCommands, BelongToTheirConnection) {
  Record<UserVc> user;
  user->UserCode = "SCALE";
  user->Password = "secret";
  user->AccessGroup = "NONE";
  ASSERT_EQ(InsertRecord(user), 0);
  const int port = serve();
  // Three connections to one server: a user with rights, one whose access group allows nothing,
  // and one that has not logged in.
  Shop shop(port), scale(port, "SCALE|secret"), stranger(port, "");
  const auto open = [](Shop &who, int name) {
    return who.status("OPENCURSOR|" + std::to_string(name) + "|CustView,0|Code,1|1|");
  };

  EXPECT_EQ(open(stranger, 1), 5);
  EXPECT_THAT(scale.say("STORE|CustView,0,0|W1,Ada"), StartsWith("1400,Your access group"));
  EXPECT_EQ(scale.status("REMOVE|CustView|1"), 1400);

  // A connection can have 20 open cursors, and the 21st is refused.
  for (int name = 1; name <= 21; name++) EXPECT_EQ(open(shop, name), name <= 20 ? -1 : 5);
  // The name 1 is in use at the other connection, but here it is unknown (3) until this connection
  // opens its own.
  EXPECT_EQ(scale.status("MAXCURSOR|1"), 3);
  EXPECT_EQ(open(scale, 1), -1);

  EXPECT_EQ(shop.status("LOCKSERVER"), 0);
  // The server is locked twice and released once, and after that the other connection is still
  // turned away with 6.
  EXPECT_EQ(shop.status("LOCKSERVER"), 0);
  EXPECT_EQ(shop.status("RELEASESERVER"), -1);
  EXPECT_EQ(scale.say("RELEASESERVER"), "6,,|,|");
  // A login is answered even while the server is locked, and it leaves the cursor of this
  // connection open, as the 0 further down shows.
  EXPECT_THAT(scale.say("LOGIN|SCALE|secret"), StartsWith("-1,,|,|1,|"));
  shop.vanish();
  // The connection that holds the lock is gone without a release. The server notices this in its
  // own time, so the question is repeated as long as the answer is 6.
  for (int tries = 0; tries < 100000 && scale.status("MAXCURSOR|1") == 6;) tries++;
  EXPECT_EQ(scale.status("MAXCURSOR|1"), 0);

  // However many records are asked for, the size of a reply has a limit.
  EXPECT_LT(scale.say("NEXTCURSOR|1|1,2000000000").size(), 1100000u);
  // A failed login also ends the one before it, so the next command is refused like a stranger's.
  scale.say("LOGIN|SCALE|wrong");
  EXPECT_EQ(open(scale, 1), 5);
}

TEST_P(TextCommands, ThatAreCutOrDamagedCostOnlyTheirConnection) {
  const int port = serve();
  Shop bystander(port), shop(port);
  bystander.say("OPENCURSOR|c|ItemView,0|Code,1|1|");

  // A message begins with its length in 4 bytes. With a length that is negative, too small or too
  // large, the server cannot tell where the next message would begin, so it has to drop the
  // connection.
  for (const std::int32_t length : {-1, 0, 3, LargestMessage + 1}) {
    TextCaller broken(port);
    broken.write({reinterpret_cast<const char *>(&length), sizeof length});
    EXPECT_TRUE(broken.isDropped()) << length;
  }
  // Requests in their proper form, from which the damaged ones below are made.
  const std::string sound[] = {
      Shop::request("STORE|OrderView,1,1|,2026-02-02,20|1003|||1,MAT,3,Mat,420,1260,,,,,,,,,1|1,BAR,-1"),
      Shop::request("STORE|TransactionView,0,1|,2026-02-02,2026-02-02|1,1930,,,100|1,3001,,,,100"),
      Shop::request("STORE|InvoiceView,1,1|,1003,2026-02-02||||1,MAT,3"),
      Shop::request("OPENCURSOR|c|InvoiceView,1|CustCode,2|-1|1,1003"),
      Shop::request("NEXTCURSOR|c|1,3"),
      Shop::request("SETCURSOR|c|2147483647"),
      Shop::request("REMOVE|CustView|12"),
      Shop::request("EXECUTECOMMAND|SHIPABLESTATUS|MAT,5|BAR,99999999999999999999"),
      Shop::request("EXECUTECOMMAND|GETITEMPRICEDISC|TENT3,1003,2"),
  };
  // Here the cut text is sent as a message of its own with a matching length, so what is
  // incomplete is the command and not the frame.
  for (const std::string &text : sound)
    for (std::size_t size = 0; size <= text.size(); size++) shop.ask(text.substr(0, size));
  // Here the message itself breaks off: fewer bytes arrive than its length announces, on a new
  // connection for each size.
  for (std::size_t size = 1; size < sound[4].size(); size++)
    TextCaller(port).write(TextCaller::framed(sound[4]).substr(0, size));
  for (Fuzz fuzz; fuzz.goesOn();) {
    std::string text = sound[fuzz.below(std::size(sound))];
    if (fuzz.below(2)) // any register, with anything in its fields
      text = Shop::request("STORE|" + DescribeRecord(static_cast<Register>(fuzz.below(LastRegister + 1))).variable +
                           "," + std::to_string(fuzz.below(5)) + ",1|" + std::string(fuzz.below(200), ','));
    // Characters go in behind the first third of the text, which mostly leaves the command word
    // alone, so that the damage reaches the code that reads the fields. Most are digits, minus
    // signs, TABs and CRs, since these change numbers and the division into fields.
    for (auto changes = fuzz.below(text.size() / 8); changes > 0; changes--)
      text.insert(text.size() / 3 + fuzz.below(text.size() * 2 / 3), 1,
                  fuzz.below(4) ? "0123456789-\t\r"[fuzz.below(13)] : fuzz.character());
    shop.ask(text);
  }
  // The cursor opened before all this still stands at its first record, and the server ends in the
  // regular way.
  EXPECT_THAT(bystander.say("MAXCURSOR|c"), Reads("0,,|,|#,1,|"));
  EXPECT_EQ(server->stop(), 0);
}

} // namespace

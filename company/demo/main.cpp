// Writes DEMO.TXT, the first year of a small company. Run it with `ninja -C build demo`.
#include "app/wiring.h"
#include "blocks/CompanyBlock.h"
#include "core/services.h"
#include "database/records/database.h"
#include "definitions/languagefile.h"
#include "demo.h"
#include "desk/charset.h"
#include "desk/screenless/server_desktop.h"
#include "exchange/backup/backup.h"
#include "exchange/backup/sections.h"
#include "exchange/import/import.h"
#include "output/runs.h"
#include "output/textfile.h"
#include "output/writer.h"

#include <cstdio>
#include <map>
#include <random>

// Builds a year of business for a demo company in a scratch database and writes the result as a
// text file. main imports the defaults, has the demo's records stored on top, deletes the defaults
// and then calls WriteFile. RunTheYear goes through the year month by month, so that documents get
// their numbers roughly as time passes. Dice, number series and stock live in function statics
// shared by the whole program, so moving a call can change the data that follows it.
std::string In(const char *text) { return desk::FromUtf8(text); }

// Both ends are included: Roll(1, 12) adds a remainder of 0 to 11 to 1. The seed is fixed, so each
// run draws the same sequence, and one more call shifts the later draws. With high just below low
// the divisor would be 0.
int Roll(int low, int high) {
  static std::mt19937 dice(5);
  return low + static_cast<int>(dice() % static_cast<unsigned>(high - low + 1));
}

// Each register has its own count. It starts at 0, so with first 1001 the first call gives max(1,
// 1001) = 1001 and the next 1002.
std::int32_t NextNumber(Register number, int first) {
  static std::map<Register, int> last;
  return last[number] = std::max(last[number] + 1, first);
}

// Returns a reference, so callers change the stock directly; an item not seen before starts at 0.
// The keys are views, so the text of a code has to outlive the map.
int &InStock(std::string_view item) {
  static std::map<std::string_view, int> stock;
  return stock[item];
}

// Saturday is 5 and moves 7 - 5 = 2 days, Sunday is 6 and moves one, both to Monday.
tLongDate Workday(const tLongDate &day) {
  const int weekday = DateToDayNumber(day) % 7; // 0 is Monday
  return weekday > 4 ? DateAddDays(day, 7 - weekday) : day;
}

// Goes back instead of forward: a Sunday the 25th becomes Monday the 26th, and three days less is
// Friday the 23rd.
tLongDate WorkdayBy(const tLongDate &day) { return Workday(day) == day ? day : DateAddDays(Workday(day), -3); }

// Any other currency, an empty one included, gives a blank rate rather than 0 or 1.
m4val RateOf(std::string_view currency) {
  return currency == "EUR" ? Money("1095") : currency == "NOK" ? Money("93.5") : m4val::blank();
}

// Anything but 0 from InsertRecord ends the program. The demo file is not opened by then, because
// WriteFile runs after the year is stored.
void Enter(Register number, void *document, Recid &id) {
  if (InsertRecord(number, document, id) == 0) return;
  std::fprintf(stderr, "a record of register %d was refused\n", number);
  std::exit(1);
}

static void RunTheYear() {
  Post(Day(1, 2), "Share capital", {{"1930", 500000}, {"2081", -500000}});
  Post(Day(1, 2), "Bank loan", {{"1930", 600000}, {"2350", -600000}});
  SignContracts();
  StoreProjects();
  StoreExpenses();
  Employ();
  for (int month = 1; month <= 12; month++) {
    // Stock comes before the visits of the month, because customers can buy only what InStock
    // holds.
    for (const Supplier &supplier : suppliers)
      if (supplier.code[0] == '5') FillUpStock(supplier, Workday(Day(month, month == 1 ? 5 : 2)));
    LookAfterStock(month);

    // The table is built anew each month, so the freight costs one roll a month, giving 2000 to
    // 6000 in hundreds. A net of 0, as for bookkeeping outside months 3, 6, 9 and 12, means no
    // invoice.
    const struct {
      const char *supplier, *text;
      int net, day;
    } costs[] = {{"601", "Rent", 18000, 1},
                 {"602", "Electricity", month < 4 || month > 10 ? 4200 : 1900, 8},
                 {"603", "Telephone and internet", 1290, 10},
                 {"604", "Freight", Roll(20, 60) * 100, 16},
                 {"605", "Bookkeeping", month % 3 ? 0 : 7500, 15}};
    for (const auto &cost : costs)
      if (cost.net && Day(month, cost.day) <= today)
        TakePurchaseInvoice(Named(suppliers, cost.supplier), Workday(Day(month, cost.day)), {{"1", cost.net}},
                            cost.text);
    if (month == 9) TakePurchaseInvoice(Named(suppliers, "604"), Day(9, 22), {{"1", 3400}}, "Haulage of shelves", "P1");
    PaySalaries(month);
    if (month % 3 == 0) CloseQuarter(month);

    // Customers buy more from March to August.
    const int season = month >= 3 && month <= 8 ? 12 : 6;
    std::vector<std::pair<tLongDate, const Customer *>> visits;
    // A customer with orders gets two chances a month, each kept when a roll of 1 to 12 is at most
    // that number: 6 gives one visit on average. With orders 0 there is no roll, but 6 visits in
    // the season and 3 outside it.
    for (const Customer &customer : customers)
      for (int i = customer.orders ? 2 : season / 2; i > 0; i--)
        if (!customer.orders || Roll(1, 12) <= customer.orders)
          visits.emplace_back(After(Day(month, 3), 5, 24), &customer);
    // Sorting by date makes document numbers follow the dates. Comparing the date alone, and
    // stably, keeps pointer values from deciding the order of visits on one day.
    std::ranges::stable_sort(visits, {}, &std::pair<tLongDate, const Customer *>::first);
    for (const auto &[day, customer] : visits) {
      if (day > today) continue;
      if (customer->orders)
        TakeOrder(*customer, day);
      else
        SellInShop(day);
    }
    InvoiceContractsOf(month);
    InvoiceProjectsOf(month);
    // Runs after the visits of May and before those of June, as it searches the invoices stored so
    // far.
    if (month == 5) CreditBoots(Day(6, 4));
  }
  // Receipts wait until after the loop, because Pay merely collects them and CreditBoots may still
  // lower some.
  StoreReceipts();
  ChargeInterest();
  StorePaymentsToSuppliers();
  KeepPettyCash();
  ChargeDeliveriesToWholesale();
  SettleVAT();
  StoreTransactions();
  SimulateHolidayPay();
}

// The records of DEFAULT.TXT, which every new company has. They are deleted before DEMO.TXT is written.
using RecordIds = std::vector<std::pair<Register, Recid>>;
// Reads each register from its first record until ReadNthRecord finds no more. The empty lambda
// skips the blocks.
static RecordIds AllRecords() {
  RecordIds all;
  const auto add = [&](Register number) {
    const RecordBuffer record(number);
    Recid id;
    for (int n = 1; ReadNthRecord(number, n, record.get(), &id); n++) all.emplace_back(number, id);
  };
  ForEachOfBackup([](BlockNumber) {}, add);
  return all;
}

static void WriteFile(const char *name) {
  outputFile.open(name);
  currentRun = {.Media = Medium::textFile};
  RepStart({});
  {
    // The inner block ends the life of file before RepEnd is called.
    SectionFile file;
    ForEachNamed("CompanyBlock PayModesBlock PayMatrixBlock PayPeriodBlock CashPayBlock",
                 [&](BlockNumber block) { file.settings(block); }, {});
    ForEachOfBackup([](BlockNumber) {}, [&](Register number) { file.records(number); });
  }
  RepEnd();
}

// Returns 2 for a wrong number of arguments, and 1 when the definitions do not load or the output
// does not close properly.
int main(int count, char **arguments) {
  if (count != 4) return std::fprintf(stderr, "demo <language file> <DEFAULT.TXT> <DEMO.TXT>\n"), 2;
  const auto server = desk::OpenServerDesktop();
  // desktop is a plain pointer, so server has to stay alive as long as it is used.
  desktop = server.get();
  const std::filesystem::path scratch =
      std::filesystem::temp_directory_path() / ("demo" + std::to_string(std::random_device()()));
  if (const std::string problem = LoadDefinitions(arguments[1]); !problem.empty())
    return std::fprintf(stderr, "%s\n", problem.c_str()), 1;
  messageReceiver = [](int number, std::string_view text) {
    std::fprintf(stderr, "%s\n", desk::ToUtf8(GetLangText(number).str() + std::string(text)).c_str());
  };
  JoinTables();
  runMode = RunMode::standalone;
  CreateDatabase(scratch, [&] {
    ImportTextFile(arguments[2]);
    // Lives to the end of the lambda, so it spans the storing of the demo and the deletion of the
    // defaults, but not the import.
    const DbUpdate together;
    // Taken after the import and before the first demo record, so that the list holds nothing of
    // the demo.
    const RecordIds defaults = AllRecords();
    StoreCompany();
    StoreQuotations();
    StoreWorkOrder();
    RunTheYear();
    for (const auto &[number, id] : defaults) DeleteRecordByIdRaw(number, id);
  });
  WriteFile(arguments[3]);
  CloseAllWindowsAndDb();
  std::filesystem::remove(scratch);
  return outputFile.close() ? 0 : 1;
}

// What other clients can do while the server runs a job for one of them, and what the server refuses to every client.
#include "texts/Sharing.h"
#include "blocks/CompanyBlock.h"
#include "core/userbreak.h"
#include "database/network/recordrequests.h"
#include "database/records/database.h"
#include "database/records/rules.h"
#include "exchange/text/fields.h"
#include "ledger/records/actionnumbers.h"
#include "messages/Common.h"
#include "messages/Import.h"
#include "messages/Program.h"
#include "output/report.h"
#include "output/runs.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/UserVc.h"
#include "support/callers.h"
#include "support/journey.h"
#include "values/AccessKind.h"
#include "windows/frame/access.h"

#include <atomic>
#include <chrono>
#include <gmock/gmock.h>
#include <sys/mman.h>

using testing::HasSubstr;

namespace {

// Starts a server in a process of its own and sends it requests from callers whose jobs, snapshots
// and uploads overlap, to check what is served, what is refused as busy and what each caller gets
// to see. The fixture stores 100 customers and registers the runs numbered here from 1001 to 1004.
// serve() then hands the database to the server, after which the tests reach it through callers. A
// test typically starts a run for one caller, acts as another, sets mayEnd and reads the finished
// report.
enum : std::int16_t { counting = 1001, lengthy, endless, holding };

// CountCustomers() ends when this is set. It is in memory that the test and the server process share.
std::atomic<bool> &mayEnd =
    *new (mmap(nullptr, 1, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) std::atomic<bool>;

// Counts the customers again and again until `mayEnd` is set, and reports each different result once.
void CountCustomers(RcVc &spec) {
  Report report("Customers");
  const FileFormats ownFormats;
  std::set<std::string> seen;
  for (bool last = false; !last && !userBreak;) {
    // Read before the count, so that one full pass still follows after mayEnd is set. Customers
    // stored before that moment would show up in this last pass if the run could see them.
    last = mayEnd;
    int count = 0;
    for (const auto &customer : Walk<CustVc>().breakable()) count += customer->Name == "old";
    // The walk and CountRecords() count separately, so a change visible to just one of them would
    // give a line such as "100 of 101". The set keeps equal results once, so a run that sees one
    // state ends with a single line.
    seen.insert(std::to_string(count) + " of " + std::to_string(CountRecords(CustVc::number)) + " for " +
                spec.SelText1.str() + " on " + DateToText({1, 2, 2003}).str());
  }
  for (const std::string &each : seen) report.line().at(0, "<" + each + ">");
}

void WriteLines(int count) {
  Report report("Lines");
  // Counting up from 0 does not meet -1, so with that count the loop goes on until the report is
  // stopped.
  for (int line = 0; line != count && !report.stopped(); line++) report.line().at(0, "line " + std::to_string(line));
}

const Run testRuns[] = {
    {counting, CountCustomers},
    {lengthy, [](RcVc &) { WriteLines(50000); }},
    {endless, [](RcVc &) { WriteLines(-1); }},
    {holding,
     [](RcVc &spec) {
       // Lives until CountCustomers() returns, so the update stays open until mayEnd is set or the
       // run is broken off.
       const DbUpdate hold;
       CountCustomers(spec);
     }},
};

class Sharing : public Journey {
protected:
  Sharing() {
    // The flag outlives a single test, and an earlier one may have left it set, which would end
    // the counting after one pass.
    mayEnd = false;
    makeCompany();
    // Has to happen before serve(), as the server process gets these runs from this one. They are
    // added to both lists because the holding run is started by a maintenance request and the
    // others as reports.
    reports.add(testRuns);
    maintenances.add(testRuns);
    for (int i = 0; i < 100; i++) {
      Record<CustVc> record = customer("C" + std::to_string(i));
      StoreRecord(record);
    }
  }

  int serve() {
    // This process lets go of the database before the server opens it. Records a test needs from
    // the start must therefore be stored before serve().
    CloseAllWindowsAndDb();
    ForgetRules(); // the server process adds all rules itself
    return server.emplace(database, screen.machine.now()).port();
  }
  static Record<CustVc> customer(std::string_view code) {
    Record<CustVc> record;
    record->Code = code;
    record->Name = "old";
    return record;
  }
  static int insert(WireCaller &caller, std::string_view code) {
    Record<CustVc> record = customer(code);
    request::Insert call{{CustVc::number, record.buffer()}};
    const int status = caller.perform(call).result;
    // Ties the result of the insertion to the reply, so that callers need to compare only the
    // returned status.
    EXPECT_EQ(call.result == 0, status == ReplyStatus::served);
    return status;
  }
  // Gives -1 for a refused count, which keeps a refusal apart from a count of 0.
  static int customers(WireCaller &caller) {
    request::Count call{CustVc::number, "Code"};
    return caller.perform(call).result == ReplyStatus::served ? call.count : -1;
  }
  static RcVc spec(std::int16_t number) { return {.Media = Medium::window, .rn = number, .SelText1 = "Anna"}; }
  // Returns once the first chunk has arrived, so the run is known to be under way. The rest of the
  // report is left for reply().
  static void startReport(WireCaller &caller, std::int16_t number) {
    do caller.tell(RequestCode::report, "", spec(number));
    while (!caller.takeChunk()); // no chunk: the server was busy, so ask again
  }
};
INSTANTIATE_TEST_SUITE_P(, Sharing, testing::Values(JourneyWay::asClient), testing::PrintToStringParamName());

TEST_P(Sharing, OthersReadAndStoreDuringAReportThatSeesOneState) {
  const int port = serve();
  WireCaller anna(port), bert(port);
  TextCaller shop(server->textPort());
  shop.ask("LOGIN\r");
  startReport(anna, counting);

  std::vector<std::chrono::nanoseconds> waits;
  for (int i = 1; i <= 100; i++) {
    EXPECT_EQ(insert(bert, "N" + std::to_string(i)), ReplyStatus::served);
    const auto begin = std::chrono::steady_clock::now();
    EXPECT_EQ(customers(bert), 100 + i);
    waits.push_back(std::chrono::steady_clock::now() - begin);
  }
  std::ranges::sort(waits);
  EXPECT_LT(waits[50], std::chrono::milliseconds(50)); // the median, as the slowest depend on the machine

  EXPECT_EQ(bert.ask(RequestCode::report, "", spec(lengthy)).result, ReplyStatus::busy);
  EXPECT_EQ(bert.ask(RequestCode::storeBlock, CompanyBlock::number, Blob{}).result, ReplyStatus::busy);
  EXPECT_THAT(shop.ask("CLOSECURSOR\rtag\r"), HasSubstr("tag\t\r7\t"));
  bert.tell(RequestCode::acknowledgement, true); // Bert cannot break off Anna's report
  // The answer to this count shows that the server has got past Bert's acknowledgement before the
  // report may end.
  customers(bert);

  mayEnd = true;
  anna.reply();
  EXPECT_THAT(anna.stream, HasSubstr("<100 of 100 for Anna on 2003-02-01>"));
  // The first and the last " for " are the same one, so the report has one line: every pass saw
  // 100 customers although 100 more were stored meanwhile.
  EXPECT_EQ(anna.stream.find(" for "), anna.stream.rfind(" for "));
  EXPECT_EQ(customers(anna), 200);
  EXPECT_EQ(bert.stream, "");
}

TEST_P(Sharing, OthersWorkDuringALongQuestion) {
  const int port = serve();
  WireCaller bert(port);
  TextCaller shop(server->textPort());
  shop.ask("LOGIN\r");
  std::string question = "EXECUTECOMMAND\rtag\rSHIPABLESTATUS\r";
  for (int i = 0; i < 10000; i++) question += "ITEM" + std::to_string(i) + "\t1\r";
  shop.write(TextCaller::framed(question));
  int stored = 0;
  while (!shop.hasNews() && insert(bert, "N" + std::to_string(stored)) == ReplyStatus::served) stored++;
  // More than three insertions were served before the answer to the 10000 items came.
  EXPECT_GT(stored, 3);
  shop.write(TextCaller::framed("CLOSECURSOR\rnext\r")); // answered after the first command
  EXPECT_THAT(shop.reply(), HasSubstr("ITEM9999"));
  EXPECT_THAT(shop.reply(), testing::StartsWith("next"));
}

TEST_P(Sharing, TwoCompaniesInAFolderTakeTheirFilesApart) {
  using enum RequestCode;
  CloseAllWindowsAndDb();
  // Copied after closing, so that the file is not open in this process while it is duplicated.
  std::filesystem::copy(database, screen.folder / "OTHER.ODB");
  const int port = serve();
  ServerProcess otherServer(screen.folder / "OTHER.ODB", screen.machine.now());
  WireCaller anna(port), bert(otherServer.port());
  // Both callers write a file of the same name before either imports. If the servers shared it,
  // the totals below would not be 100 + 2 and 100 + 1.
  for (WireCaller *caller : {&anna, &bert}) {
    caller->ask(openUpload, "UP.TXT");
    caller->ask(writeUpload, 0, Blob{caller == &anna ? "cu2\r\nA1\tAnna\r\nA2\tAnna\r\n" : "cu2\r\nB\tBert\r\n"});
  }
  for (WireCaller *caller : {&anna, &bert}) {
    caller->ask(closeUpload, 0);
    EXPECT_EQ(caller->ask(importUpload, spec(0)).message, ReplyStatus::noMessage);
  }
  EXPECT_EQ(customers(anna), 102);
  EXPECT_EQ(customers(bert), 101);
}

TEST_P(Sharing, ASlowOrVanishedReaderKeepsNobodyFromHisReport) {
  const int port = serve();
  WireCaller slow(port), gone(port), bert(port);
  startReport(slow, lengthy);
  startReport(gone, endless);
  gone.vanish();
  startReport(bert, lengthy);
  bert.reply();
  EXPECT_THAT(bert.stream, HasSubstr("line 49999"));
  slow.reply();
  // Compared with == inside EXPECT_TRUE, so a failure does not print two streams of 50000 lines.
  EXPECT_TRUE(slow.stream == bert.stream);

  startReport(slow, endless); // this client does not read, so its report has to wait
  int asked = 0;
  // Counts how many requests it takes to bring the server to 30000 kilobytes. If each left memory
  // behind, four times as many again would add about four times that growth and pass the limit
  // below.
  for (; server->kilobytes() < 30000; asked++) EXPECT_EQ(customers(bert), 100);
  for (int i = 0; i < 4 * asked; i++) customers(bert);
#ifndef __SANITIZE_ADDRESS__ // the sanitizer does not reuse freed memory
  EXPECT_LT(server->kilobytes(), 70000);
#endif
  EXPECT_EQ(server->stop(), 0);
}

TEST_P(Sharing, ASnapshotShowsOneStateToReadsAndIsNoPartOfAHold) {
  const int port = serve();
  WireCaller anna(port), bert(port), carl(port);
  anna.ask(RequestCode::takeSnapshot);
  insert(bert, "B");
  insert(anna, "A");
  // Anna's snapshot hides even the customer she has stored herself, while Bert sees both new ones.
  EXPECT_EQ(customers(anna), 100);
  EXPECT_EQ(customers(bert), 102);

  carl.tell(RequestCode::maintenance, spec(holding));
  // Waits for the first chunk, so that the hold is in place before the others ask.
  carl.takeChunk();
  EXPECT_EQ(customers(anna), -1);
  EXPECT_EQ(bert.ask(RequestCode::takeSnapshot).result, ReplyStatus::busy);
  EXPECT_EQ(insert(bert, "B2"), ReplyStatus::busy);
  mayEnd = true;
  carl.reply();

  EXPECT_EQ(customers(anna), 100);
  anna.ask(RequestCode::releaseSnapshot);
  // 100 and the two customers stored before the hold; "B2" was refused and is not among them.
  EXPECT_EQ(customers(anna), 102);
}

TEST_P(Sharing, ASnapshotIsGivenUpBeforeItFillsTheDisk) {
  const int port = serve();
  WireCaller anna(port);
  TextCaller shop(server->textPort());
  shop.ask("LOGIN\r");
  anna.ask(RequestCode::takeSnapshot);
  request::Count call{CustVc::number, "Code"};
  ReplyStatus status;
  for (int i = 0; i < 20000 && status.message == ReplyStatus::noMessage; i++) {
    EXPECT_THAT(shop.ask("STORE\rtag\rCustView\t0\t0\rN" + std::to_string(i) + "\tnew\r"), HasSubstr("\tnew\t"));
    status = anna.perform(call);
    // In round i, i + 1 customers have been added, which makes 101 + i. The count that brings the
    // message already shows the current state and no longer the 100 of the snapshot.
    EXPECT_EQ(call.count, status.message == ReplyStatus::noMessage ? 100 : 101 + i);
  }
  EXPECT_EQ(status.message, texts::Sharing::SnapshotGivenUp);
  EXPECT_LT(std::filesystem::file_size(database), 40 << 20);

  startReport(anna, endless); // Anna does not read the report
  WireCaller bert(port);
  int stored = 0;
  // Goes on as long as the text port gives the answer that it also gives during Anna's report in
  // the first test, with a limit of 20000 insertions.
  while (stored < 20000 && shop.ask("CLOSECURSOR\rtag\r").find("\r7\t") != std::string::npos)
    insert(bert, "B" + std::to_string(stored++));
  EXPECT_EQ(anna.reply().message, texts::Sharing::ReportGivenUp);
  EXPECT_LT(std::filesystem::file_size(database), 120 << 20);
}

TEST_P(Sharing, RunsNeedTheirRight) {
  Record<UserVc> user;
  user->UserCode = "TEMP";
  user->Password = "secret";
  user->AccessGroup = "NONE"; // a group that is missing allows nothing
  ASSERT_EQ(InsertRecord(user), 0);
  Record<AccessVc> group(AccessVc{.Code = "BANK"}); // may start every import except that of text files
  AddRow(*group, {.Kind = AccessKind::fileImport, .Id = 0});
  Record<UserVc> clerk;
  clerk->UserCode = "BANK";
  clerk->AccessGroup = "BANK";
  clerk->Password = "secret";
  ASSERT_EQ(InsertRecord(group) + InsertRecord(clerk), 0);
  // serve() comes after the insertions above, since the server must find the users and the group
  // in the database.
  WireCaller temp(serve(), "TEMP", "secret");
  using enum RequestCode;
  const std::int16_t backup = 127, invoices = -36, approve = RecordActions::approveInvoice;
  // The braced list sends all seven requests in order before the first message is checked.
  for (const ReplyStatus &status : {
           temp.ask(report, "", spec(lengthy)),
           temp.ask(documentBatch, "", spec(invoices)),
           temp.ask(exportJob, backup, spec(0)),
           temp.ask(maintenance, spec(lengthy)),
           temp.ask(paymentProposal, spec(0)),
           temp.ask(actionOnList, InvoiceVc::number, approve, 4, 1),
           temp.ask(printDocument, InvoiceVc::number, invoices, Record<InvoiceVc>()),
       })
    EXPECT_EQ(status.message, msg::NoRight);
  EXPECT_EQ(temp.stream, "");
  EXPECT_EQ(temp.ask(openUpload, "DEMO.TXT").message, msg::NoRight);

  // Changes the user on the same connection, so the rights that follow are those of the BANK
  // group.
  temp.ask(userLogin, "BANK", "secret");
  temp.ask(openUpload, "DEMO.TXT");
  temp.ask(closeUpload, 0);
  EXPECT_EQ(temp.ask(importUpload, spec(0)).message, msg::MayNotImport);
}

TEST_P(Sharing, AnUploadIsOneFileOfOneSessionAndCountsOnlyWhenItIsWhole) {
  using enum RequestCode;
  const Blob text{"cu2\r\nUP\tCustomer\r\n"};
  const int port = serve();
  WireCaller anna(port);
  // Returns only the message of the import, so a refused name or offset shows up there as an
  // incomplete file.
  const auto upload = [&](std::string_view name, std::int32_t offset, bool closes) {
    anna.ask(openUpload, name);
    anna.ask(writeUpload, offset, text);
    if (closes) anna.ask(closeUpload, 0);
    return anna.ask(importUpload, spec(0)).message;
  };
  EXPECT_EQ(upload("..\\UP.TXT", 0, true), msg::FileIncomplete);
  EXPECT_EQ(upload("UP.TXT", 1 << 29, true), msg::FileIncomplete);
  EXPECT_EQ(upload("UP.TXT", 0, false), msg::FileIncomplete);
  EXPECT_EQ(customers(anna), 100);
  {
    // Bert's connection lasts until the end of this block, and with it his claim on the upload.
    WireCaller bert(port);
    bert.ask(openUpload, "UP.TXT");
    EXPECT_EQ(anna.ask(openUpload, "UP.TXT").result, ReplyStatus::busy);
    anna.ask(writeUpload, 0, text);
    bert.ask(closeUpload, 0);
    // Anna's text did not get into the upload that Bert had opened.
    EXPECT_EQ(screen.folder.read("COMPANY.ODB.UPLOAD"), "");
    const auto mode = std::filesystem::status(screen.folder / "COMPANY.ODB.UPLOAD").permissions();
    EXPECT_EQ(mode & std::filesystem::perms::others_all, std::filesystem::perms::none);
  }
  // Until the server notices that Bert has gone.
  while (anna.ask(openUpload, "UP.TXT").result == ReplyStatus::busy) continue;
  // The name given by the client is that of the database itself. The count of 101 afterwards shows
  // that the upload did not replace it.
  EXPECT_EQ(upload("COMPANY.ODB", 0, true), ReplyStatus::noMessage);
  EXPECT_EQ(customers(anna), 101);
}

} // namespace

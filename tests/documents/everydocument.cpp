// Prints every kind of document in the demo company, and documents from windows: in the program alone, and in a client.
#include "blocks/AutoActionBlock.h"
#include "classes/sales.h"
#include "database/network/requests.h"
#include "documents/papers.h"
#include "ledger/records/actions.h"
#include "output/remoteruns.h"
#include "registers/AssetVc.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/ContractVc.h"
#include "registers/CustVc.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OpenInvVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/PersPayVc.h"
#include "registers/ProdVc.h"
#include "registers/ProjectVc.h"
#include "registers/QTVc.h"
#include "registers/ShipVc.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"
#include "registers/SuppPayVc.h"
#include "registers/TimeSheetVc.h"
#include "registers/WorkOrderVc.h"
#include "support/journey.h"
#include "support/paths.h"
#include "windows/frame/commands.h"
#include "windows/needs.h"

#include <gmock/gmock.h>

#include <fstream>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

// The field codes that the form designer offers for this kind of document.
std::vector<int> FieldsOf(int type) {
  std::vector<int> codes;
  std::ifstream list(SourceFile("language/lists/form-fields.txt"));
  for (std::string line; std::getline(list, line);) {
    // The other lines of the list describe no field. A line that does must contain a quotation
    // mark, or the substr below would throw.
    if (!line.starts_with("field")) continue;
    // Starts at the last quotation mark, so that words or numbers inside the quoted text are not
    // taken for document types.
    const std::string documents = line.substr(line.rfind('"'));
    if (documents.find("all") != line.npos || documents.find(std::to_string(type)) != line.npos)
      codes.push_back(std::stoi(line.substr(5)));
  }
  return codes;
}

// The number of the first record in a register. If the demo company has none, `bare` is stored.
template <class T> std::string FirstOf(T bare = {}) {
  // Returns from inside the loop, so only the first record is ever read. The lines below are
  // reached only when the register is empty.
  for (auto &record : Walk<T>()) return GetRecordKeyText(T::number, record.buffer()).str();
  Record<T> record(bare);
  // Only registers with rows get one, since a document without rows might have nothing to print.
  // The test is made at compile time, because AddRow cannot be used on the others.
  if constexpr (requires { T::rowsField; }) AddRow(*record, {});
  StoreRecord(record);
  // Reads the number back from the register instead of taking it from the record in hand. The
  // second call finds the record just stored and ends there.
  return FirstOf<T>();
}

// Prints documents in the demo company. A test first calls ranges, which makes sure that there are
// records to print, and then hands each type with its range to expectToPrint within the steps of
// work.
class Papers : public Journey {
protected:
  void SetUp() override {
    // Fixed before the demo company is made, so that neither its data nor the documents depend on
    // the day of the run.
    screen.machine.setClock(2026, 12, 31);
    makeDemo();
  }

  // For each batch of documents, a number that it finds, so that it has something to print.
  static std::map<int, std::string> ranges(std::string_view formOfWorkOrder) {
    using namespace DocType;
    // A work order names its form itself, so the caller has to say which one. The number 9999 is
    // used again in the map below.
    Record<WorkOrderVc> work(WorkOrderVc{.SerNr = 9999, .Form = formOfWorkOrder});
    StoreRecord(work);
    // Must come before FirstOf, which would otherwise store a payment without the approval and the
    // sum given here.
    if (CountRecords(SuppPayVc::number) == 0) {
      Record<SuppPayVc> payment(SuppPayVc{.SerNr = 1, .ApprovedFlag = 1});
      AddRow(*payment, {.RowKind = 1, .InvSerNr = -1, .Sum = 10, .VECode = "ANY"});
      StoreRecord(payment);
    }
    // Found once, because several types of document are printed from the same record.
    const std::string anInvoice = FirstOf<InvoiceVc>(), aDelivery = FirstOf<ShipVc>(), anOrder = FirstOf<OrderVc>(),
                      aReceipt = FirstOf<GoodsInVc>(), aPayment = FirstOf<SuppPayVc>();
    return {{invoice, anInvoice},
            {invoiceCopy, anInvoice},
            {invoiceCopy2, anInvoice},
            {invoiceCopy3, anInvoice},
            {deliveryNote, aDelivery},
            {pickingList, aDelivery},
            {deliveryCopy, aDelivery},
            {deliveryLabel, aDelivery},
            {order, anOrder},
            {orderCopy, anOrder},
            {goodsReceipt, aReceipt},
            {goodsReceiptLabel, aReceipt},
            {supplierPayment, aPayment},
            {paymentAdvice, aPayment},
            {workOrder, "9999"},
            {quotation, FirstOf<QTVc>()},
            {purchaseOrder, FirstOf<POVc>()},
            {stockMovement, FirstOf<StockMovVc>()},
            {stockIssue, FirstOf<StockOutVc>()},
            {production, FirstOf<ProdVc>()},
            {project, FirstOf<ProjectVc>()},
            {timeSheet, FirstOf<TimeSheetVc>()},
            {contract, FirstOf<ContractVc>()},
            {assetLabels, FirstOf<AssetVc>()},
            {cashIn, FirstOf(CashInVc{.OKFlag = 1})},
            {cashOut, FirstOf(CashOutVc{.OKFlag = 1})},
            {personPayment, FirstOf<PersPayVc>()}};
  }

  // Prints one type of document and checks that every page has text. It also empties the lists of
  // pages and errors, so that it can be called in a loop without one document being blamed for
  // another.
  void expectToPrint(int type, const std::string &range) {
    SCOPED_TRACE(type);
    // Some types need other choices than the ones RunBatch starts with, and they are set here just
    // before printing.
    RunBatch(type, range, [&](RcVc &spec) {
      if (type == DocType::invoice) spec.SelMode = 1;
      if (type == DocType::supplierPayment) spec.Opt2 = 1;
      if (type == DocType::project) spec.Opt31 = 0;
    });
    const auto pages = TakePages(screen);
    EXPECT_THAT(pages, Not(IsEmpty()));
    // A field code that is not known is printed as X with blanks around it, so this finds fields
    // that a document was offered but cannot fill.
    for (const Texts &page : pages)
      EXPECT_THAT(page, testing::AllOf(Not(IsEmpty()), testing::Each(Not(HasSubstr(" X ")))));
    EXPECT_THAT(std::exchange(screen.dialogs.errors, {}), IsEmpty());
  }
};
IN_BOTH_WAYS(Papers);

TEST_P(Papers, EveryDocumentKnowsAllFieldsThatItIsOffered) {
  // PrintAllOn does not reach the form that a work order names itself. It is therefore given the
  // name that the loop below builds from the number -18.
  auto asked = ranges("FORM-18");
  // Stops the test if the list is empty or shortened, since the loops would then pass without
  // printing everything. The number has to follow when a kind of document is added.
  ASSERT_THAT(TheLanguage().documents, SizeIs(33));
  for (const JobEntry &document : TheLanguage().documents)
    Keep(FormWith("FORM" + std::to_string(document.number), FieldsOf(document.number)));
  work({
      [&] { logIn("demo", "demo"); },
      [&] {
        // The forms are changed within the step, one type at a time, as each form holds only the
        // fields offered for its own type.
        for (const JobEntry &document : TheLanguage().documents) {
          PrintAllOn("FORM" + std::to_string(document.number));
          // Types that ranges does not list get an empty string from the map, which means that
          // their batch runs without a range.
          expectToPrint(document.number, asked[document.number]);
        }
      },
  });
}

TEST_P(Papers, EveryDocumentPrintsOnTheFormsOfANewCompany) {
  auto asked = ranges("WORK_ORDER");
  // The item codes of shops have 13 digits. If they were cut off, two items could look the same.
  for (auto &form : Walk<DocVc>())
    for (const DocVc::Row &row : form.rows()) {
      const int code = row.FieldCode;
      if (code == FormField::item || code == FormField::itemWithBlanks || code == FormField::supplierItem) {
        EXPECT_TRUE(DocTextFits("7350012345678", {.size = LoadDocStyle(row.Style).FontSize2},
                                M4ValToReal(row.Right - row.Left)))
            << form->Code.str();
      }
    }
  work({
      [&] { logIn("demo", "demo"); },
      [&] {
        for (const JobEntry &document : TheLanguage().documents) expectToPrint(document.number, asked[document.number]);
      },
  });
}

TEST_P(Papers, PrintingLeavesItsMarkOnTheServer) {
  PrintAllOn(FormWith("ANY", {153}));
  AutoActionBlock automatic{.PrintInvoice = 1};
  // With this setting, approving an invoice also prints it, which approveInList relies on.
  StoreSettings(automatic);
  const auto old = Find<InvoiceVc>(TextToInt(FirstOf<InvoiceVc>()));
  const std::int32_t unpaid = TextToInt(FirstOf<OpenInvVc>());
  // A number below zero counts as no reminder, so that the first one is expected to give 1.
  const int reminders = std::max(Find<InvoiceVc>(unpaid)->ReminderNr, 0);
  std::vector<std::int32_t> numbers;
  // Stores a copy of an invoice under a new number and notes that number. The copies are what the
  // flags at the end are read from, in the order in which they were made.
  const auto another = [&](bool approved) {
    auto invoice = old;
    DuplicateRecord(InvoiceVc::number, invoice.buffer());
    // Without this the copy would still carry the id of the invoice it was made from, while
    // InsertRecord is to store a new record.
    invoice.id = NoRecord;
    invoice->OKFlag = approved, invoice->UpdStock = 0;
    EXPECT_EQ(InsertRecord(invoice), 0);
    numbers.push_back(invoice->SerNr);
    return invoice.id;
  };
  const auto approveInList = [&] {
    const Recid id = another(false);
    RunListOperation(RecordActions::approveInvoice, InvoiceVc::number, {&id, 1});
  };
  work({
      [&] { logIn("demo", "demo"); },
      [&] {
        const Recid id = another(true);
        PrintCommand(OpenWindowOfClass(InvoiceClass, {.record = id}));
        approveInList();
        // Taken before the reminder is printed, since its page would otherwise stand in the same
        // list.
        EXPECT_THAT(TakeFirstLines(screen),
                    ElementsAre(std::to_string(numbers[0]), "COPY", std::to_string(numbers[1])));
        RunBatch(DocType::reminder, std::to_string(unpaid), [](RcVc &spec) { spec.Opt2 = 1; });
        // From here on the user cancels at the printer. The third invoice is only stored and the
        // fourth is approved, but no page comes out for either.
        screen.printers.cancel = true;
        another(true);
        approveInList();
      },
  });
  EXPECT_THAT(screen.dialogs.errors, IsEmpty());
  std::string printed;
  for (const std::int32_t number : numbers) printed += std::to_string(Find<InvoiceVc>(number)->PrintFlag);
  // The first invoice was printed from its window and the second by its approval. The last two
  // stay unmarked although both are approved.
  EXPECT_EQ(printed, "1100");
  EXPECT_EQ(Find<InvoiceVc>(unpaid)->ReminderNr, reminders + 1);
}

// Our own client prints documents by itself. Other clients may ask the server to draw them.
class PapersOfAServer : public Papers {};
INSTANTIATE_TEST_SUITE_P(, PapersOfAServer, testing::Values(JourneyWay::asClient), testing::PrintToStringParamName());

TEST_P(PapersOfAServer, AreDrawnForWhoeverAsks) {
  PrintAllOn(FormWith("ANY", {153}));
  auto invoice = Find<InvoiceVc>(TextToInt(FirstOf<InvoiceVc>()));
  const std::string number = std::to_string(invoice->SerNr);
  // Sends one record to the server and returns whether it was printed. The answer is read into a
  // local variable, so the request has to be finished before the function returns.
  const auto askFor = [](std::int16_t document, Register of, void *record) {
    bool printed = false;
    // Lives until the end of the function and so covers the request.
    const RunAtServer run;
    AnyRecord sent(record);
    SendRequest(
        RequestCode::printDocument,
        [&](MessageWriter &wire) {
          // The order is part of the request: first the register, then the type of document and
          // the record.
          wire.registerNumber(of), wire(document, RecordIn{of, sent});
        },
        [&](MessageReader &wire) { wire(printed); });
    return printed;
  };
  work({
      [&] { logIn("demo", "demo"); },
      [&] {
        EXPECT_TRUE(askFor(DocType::invoiceCopy, InvoiceVc::number, invoice.buffer()));
        // An invoice cannot be drawn from a customer. The server must answer no, and the last
        // lines check that it neither prints a page nor reports an error.
        EXPECT_FALSE(askFor(DocType::invoice, CustVc::number, Record<CustVc>().buffer()));
        RcVc spec{.Media = Medium::printer, .rn = DocType::invoiceCopy2, .SelText1 = number};
        str255 printer;
        // This time the batch is described by spec, and the reply holds nothing to read.
        const RunAtServer run(spec);
        SendRequest(
            RequestCode::documentBatch, [&](MessageWriter &wire) { wire(printer, spec); }, [](MessageReader &) {});
      },
  });
  // One page comes from the single record and one from the batch.
  EXPECT_THAT(TakeFirstLines(screen), ElementsAre(number, number));
  EXPECT_THAT(screen.dialogs.errors, SizeIs(0));
}

} // namespace

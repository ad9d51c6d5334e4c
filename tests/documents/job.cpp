// Printing jobs for documents: pages, copies, the choice of the form, and which documents count as printed.
#include "app/wiring.h"
#include "blocks/CompanyBlock.h"
#include "blocks/InvoiceNrBlock.h"
#include "blocks/PrintersBlock.h"
#include "blocks/VATCodesBlock.h"
#include "classes/frame.h"
#include "core/userbreak.h"
#include "documents/papers.h"
#include "ledger/money/totals.h"
#include "ledger/records/actions.h"
#include "messages/Common.h"
#include "messages/Reports.h"
#include "output/lineprinter.h"
#include "registers/ContactVc.h"
#include "registers/CustVc.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/StyleVc.h"
#include "support/company.h"
#include "windows/needs.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// Gives each test a company of its own with two VAT codes, 25 and 12 percent. Tests choose the
// forms, store invoices, print them, and then look at the pages in screen and at the flags of the
// invoices.
class PrintJobs : public testing::Test {
protected:
  PrintJobs() {
    JoinTables();
    const m4val none = m4val::blank();
    StoreRows(VATCodesBlock::number, std::vector<VATCodesBlock>{{.VATCode = "1", .NetPrc = 25, .GrossPrc = none},
                                                                {.VATCode = "2", .NetPrc = 12, .GrossPrc = none}});
  }

  // Stores an approved invoice. Its rows are 100 each, with two VAT codes in turn.
  static Record<InvoiceVc> invoice(std::int32_t number, int rows = 1,
                                   const std::function<void(InvoiceVc &)> &change = {}) {
    Record<InvoiceVc> made(InvoiceVc{.SerNr = number, .OrderNr = -1, .OKFlag = 1, .InvType = 1});
    for (int i = 0; i < rows; i++)
      AddRow(*made, {.RowKind = SalesRow::item, .Quant = 1, .Price = 100, .Sum = 100, .VATCode = i % 2 ? "2" : "1"});
    // The change comes after the rows and before the totals, so that a test can alter either and
    // the sums still agree with what is stored.
    if (change) change(*made);
    SumTotals(*made);
    StoreRecord(made);
    return made;
  }
  // One digit for each invoice in the order of the register, so 100 means that only the first of
  // three was printed.
  static std::string printedFlags() {
    std::string flags;
    for (auto &stored : Walk<InvoiceVc>()) flags += std::to_string(stored->PrintFlag);
    return flags;
  }

  Company company;
  // Refers into company and must therefore be declared after it.
  TestDesktop &screen = company.screen;
};

TEST_F(PrintJobs, TotalsStandOnTheLastPageAndTheVatLinesAddUp) {
  PrintAllOn(FormWith("INV", {64, 1, 32, 35, 34, 74, 77, 307}));
  // Code 1 has 23 rows and the freight, 2300 + 200 = 2500, which gives 625 of VAT. Code 2 has 22
  // rows, 2200, which gives 264. Together that is 889 of VAT and a total of 4700 + 889 = 5589, or
  // 5389 without the freight.
  invoice(1, 45, [](InvoiceVc &made) { made.FrPrice = 200, made.FrVATCode = "1"; });
  RunBatch(DocType::invoice, "1");
  const auto pages = TakePages(screen);
  ASSERT_THAT(pages, ElementsAre(SizeIs(20), SizeIs(20), SizeIs(5)));
  EXPECT_EQ(pages[0][0], "1/3|1");
  EXPECT_EQ(pages[1][19], "40");
  // The two VAT lines stand beside the first two rows of this page, so they share its lines
  // instead of following the last row.
  EXPECT_THAT(pages[2], ElementsAre("3/3|41|25.00|2 500.00|625.00|889.00|5 589.00|5 389.00", "42|12.00|2 200.00|264.00",
                                    "43", "44", "45"));
}

// A description beside an amount is wrapped, and its lines stay together on a page. A row that is only a text uses the
// whole line.
TEST_F(PrintJobs, LongDescriptionsArePrintedWhole) {
  auto form = FormWith("INV", {14, 18});
  form.rows()[0].Right = 100, form.rows()[1].Left = 100, form.rows()[1].Right = 400;
  // The text takes one line and the first item two, which leaves one of the four. The second item
  // needs two and moves to the next page as a whole.
  form->PageRows = 4;
  PrintAllOn(form);
  invoice(1, 3, [](InvoiceVc &made) {
    for (InvoiceVc::Row &row : RowsOf(made)) row.Spec = "Longer than its column";
    RowsOf(made)[0].RowKind = 2;
  });
  RunBatch(DocType::invoice, "1");
  EXPECT_THAT(TakePages(screen), ElementsAre(ElementsAre("Longer than its column", "Longer than its|100.00", "column"),
                                             ElementsAre("Longer than its|100.00", "column")));
}

// A code may be wider than its box. It is broken without a hyphen, because a user could type that as a part of the
// code.
TEST_F(PrintJobs, ACodeIsOnlyBrokenWhereTheNextColumnBegins) {
  auto form = FormWith("INV", {8, 14});
  // Far too narrow for either code. The 13 digits still stay on one line, as the space up to the
  // next column is used, and the longer code is broken only after 15 characters.
  form.rows()[0].Right = 20;
  PrintAllOn(form);
  invoice(1, 2, [](InvoiceVc &made) {
    for (InvoiceVc::Row &row : RowsOf(made)) row.Spec = "Screw";
    RowsOf(made)[0].ArtCode = "7350012345678", RowsOf(made)[1].ArtCode = "YV1MW5654D2123456789";
  });
  RunBatch(DocType::invoice, "1");
  EXPECT_THAT(TakePages(screen), ElementsAre(ElementsAre("7350012345678|Screw", "YV1MW5654D21234|Screw", "56789")));
}

TEST_F(PrintJobs, ACaptionStandsOnlyBesideAValue) {
  auto form = FormWith("INV", {283});
  // The caption has the field code of the remark, which ties it to that value. The first invoice
  // has no remark, so its page comes out without any text.
  AddRow(*form, {.Kind = FormElement::text, .Left = 20, .Right = 90, .Bottom = 10, .Text = "Remark", .FieldCode = 283});
  PrintAllOn(form);
  invoice(1);
  invoice(2, 1, [](InvoiceVc &made) { made.Comment = "Thanks"; });
  RunBatch(DocType::invoice, "1:2");
  EXPECT_THAT(TakePages(screen), ElementsAre(IsEmpty(), ElementsAre("Thanks|Remark")));
}

// The frame is a payment form that is needed only on the last page. What stands inside it is then left out on the other
// pages, too.
TEST_F(PrintJobs, AFrameThatIsNotNeededTakesItsContentsAlong) {
  auto form = FormWith("INV", {64, 153});
  // The frame depends on field 77, the total, which is filled only on the last page. The number of
  // the invoice stands inside the frame, and so the first of the two pages shows just its page
  // number.
  AddRow(
      *form,
      {.Kind = FormElement::frame, .Left = 90, .Top = -5, .Right = 210, .Bottom = 20, .Style = "1", .FieldCode = 77});
  PrintAllOn(form);
  invoice(1, 21);
  RunBatch(DocType::invoice, "1");
  EXPECT_THAT(TakePages(screen), ElementsAre(Texts{"1/2"}, Texts{"2/2|1"}));
}

TEST_F(PrintJobs, AnAddressGoesOnInsideItsBox) {
  auto form = FormWith("INV", {2, 221});
  // The name needs two lines in its box. The road has to move down below them instead of being
  // printed over the second.
  for (DocVc::Row &row : form.rows()) row.Clip = 1, row.Bottom = 20;
  PrintAllOn(form);
  invoice(1, 1, [](InvoiceVc &made) { made.Addr0 = "A name longer than its box", made.Addr1 = "Road"; });
  RunBatch(DocType::invoice, "1");
  EXPECT_THAT(TakePages(screen), ElementsAre(Texts{"A name longer", "than its box", "Road"}));
}

TEST_F(PrintJobs, RowsThatWouldFallOffThePaperGoToTheNextPage) {
  auto form = FormWith("INV", {1});
  // More than the invoice has, so that only the height of the paper can end the page.
  form->PageRows = 100;
  // At the ten points of this box, row 34 ends at 510 + 33 * 10 = 840 and row 35 would end at 850,
  // below the edge of the paper.
  form.rows()[0].Top = 500, form.rows()[0].Bottom = 510;
  PrintAllOn(form);
  invoice(1, 50);
  RunBatch(DocType::invoice, "1");
  EXPECT_THAT(TakePages(screen), ElementsAre(SizeIs(34), SizeIs(16))); // an A4 page is 842 points high
}

TEST_F(PrintJobs, APictureThatCannotBeDrawnIsNamedOnce) {
  auto form = FormWith("INV", {153});
  AddRow(*form, {.Kind = FormElement::picture, .Right = 90, .Bottom = 50, .Style = "logo.png"});
  PrintAllOn(form);
  for (const int number : {1, 2}) invoice(number);
  RunBatch(DocType::invoice, "1:2");
  EXPECT_THAT(TakeFirstLines(screen), ElementsAre("1", "2"));
  // Both invoices are printed without the picture, and the user is told once, not once for each
  // page.
  ASSERT_THAT(shownMessages, SizeIs(1));
  EXPECT_EQ(shownMessages[0].number, msg::PictureNotDrawn);
}

TEST_F(PrintJobs, OnlyTheFirstPrintOfAnApprovedInvoiceHasItsCopies) {
  auto form = FormWith("INV", {54, 64, 77});
  form->Copies = 2, form->CopyText1 = "Original", form->CopyText2 = "File";
  PrintAllOn(form);
  Keep(FormWith("PLAIN", {153, 77}));
  // The two entries have different numbers and so do not compete: each adds a job. The name inv
  // finds the form INV, whatever its case.
  StoreRows(InvoiceFormBlock::number, std::vector{Entry("inv"), Entry("PLAIN", 2)});
  const Recid id = invoice(7, 0, [](InvoiceVc &made) { made.FrPrice = 1000; }).id;
  // Each print gives one job for each of the two forms. TakePages empties the list, so the next
  // call counts from zero.
  const auto print = [&](int action) {
    RunRecordAction(action, InvoiceVc::number, id);
    EXPECT_THAT(screen.printers.jobs, SizeIs(2));
    return TakePages(screen);
  };
  const std::vector<Texts> first = {{"Original|1/1|1 250.00"}, {"File|1/1|1 250.00"}, {"7|1 250.00"}};
  EXPECT_EQ(print(RecordActions::printInvoice), first);
  // The invoice is marked by now, so INV comes out once instead of twice and both forms say COPY.
  // The action after this one prints the full set again in spite of the mark.
  EXPECT_THAT(print(RecordActions::printInvoice),
              ElementsAre(Texts{"COPY", "Original|1/1|1 250.00"}, Texts{"COPY", "7|1 250.00"}));
  EXPECT_EQ(print(RecordActions::printInvoiceAgain), first);

  auto draft = invoice(8, 0, [](InvoiceVc &made) { made.OKFlag = 0; });
  EXPECT_TRUE(PrintDocument(DocType::invoice, InvoiceVc::number, draft.buffer()));
  // Two pages, one for each form: a draft does not get the second copy of INV either.
  EXPECT_THAT(TakeFirstLines(screen), ElementsAre("DRAFT", "DRAFT"));
}

TEST_F(PrintJobs, TheLastEntryThatFitsChoosesTheForm) {
  for (const char *name : {"A", "B", "C"}) {
    auto form = FormWith(name, {335, 54});
    form.rows()[0].Text = name;
    Keep(form);
  }
  // The record C_ sends C on to the form B but brings its own text for the copy, which gives "B|by
  // C" in the last case.
  Keep(Record<DocVc>(DocVc{.Code = "C_", .FormRef = "b", .CopyText1 = "by C"}));
  // An entry with a number holds for the whole series in which that number lies. Invoice 1005 is
  // in the series from 1000 to 1999, so an entry with 1001 fits it and one with 2001 does not.
  StoreRows(InvoiceNrBlock::number, std::vector<InvoiceNrBlock>{{1000, 1999}, {2000, 2999}});
  auto english = invoice(1005, 0, [](InvoiceVc &made) { made.LangCode = "ENG"; });
  const std::pair<std::vector<InvoiceFormBlock>, const char *> cases[] = {
      {{Entry("A"), Entry("B", 1, "ENG")}, "B"},
      {{Entry("B", 1, "ENG"), Entry("A")}, "A"},
      {{Entry("A", 1, "FIN"), Entry("B", 1, "SWE")}, "A"}, // no entry fits
      {{Entry("A"), Entry("B", 1, "", 1001)}, "B"},
      {{Entry("A"), Entry("B", 1, "", 2001)}, "A"},
      {{Entry("C")}, "B|by C"},
  };
  for (const auto &[entries, expected] : cases) {
    StoreRows(InvoiceFormBlock::number, entries);
    PrintDocument(DocType::invoice, InvoiceVc::number, english.buffer());
    EXPECT_THAT(TakeFirstLines(screen), ElementsAre(expected));
  }
}

TEST_F(PrintJobs, FieldsAreNamedByCodeOrText) {
  // A code of 0 leaves it to the text to name the field, by a word or by a number at its front.
  // Text that names nothing is printed after a blank, while an unknown code such as 999 puts an X
  // before it.
  auto form = FormWith("INV", {0, 0, 0, 999, 20, 375});
  form.rows()[0].Text = "number";
  form.rows()[1].Text = "335 Thank you";
  form.rows()[2].Text = "nonsense";
  form.rows()[3].Text = "what";
  PrintAllOn(form);
  invoice(7, 21);
  RunBatch(DocType::invoiceCopy, "7");
  EXPECT_THAT(TakeFirstLines(screen), ElementsAre("7|Thank you| nonsense| X what", "7|Thank you| nonsense| X what|00"));
}

TEST_F(PrintJobs, NothingCountsAsPrintedThatDidNotComeOut) {
  auto form = FormWith("INV", {153});
  form->AskPrinter = 1;
  PrintAllOn(form);
  for (const int number : {1, 2, 3}) invoice(number);
  // Lets the user break off when the given page is due. It counts the pages of all jobs in the
  // list, so old jobs have to be cleared before it is used.
  const auto escapeAtPage = [&](std::size_t page) {
    screen.loop.whilePolled = [this, page] {
      std::size_t pages = 0;
      for (const auto &job : screen.printers.jobs) pages += job->pages.size();
      // True means that the user has pressed the key. IsPrinting keeps it from being pressed
      // outside the printing.
      return pages + 1 >= page && IsPrinting();
    };
  };

  // Goes through the ways in which a batch can fail. None may set a flag, or the next batch would
  // leave out invoices that nobody has on paper.
  screen.printers.cancel = true;
  RunBatch(DocType::invoice, "1:");
  screen.printers.cancel = false, screen.printers.full = true;
  RunBatch(DocType::invoice, "1:");
  EXPECT_THAT(std::exchange(screen.printers.jobs, {}), SizeIs(1));
  screen.printers.toFile = true;
  RunBatch(DocType::invoice, "1:");
  // The full printer and the full file are reported. Cancelling was the user's own choice and
  // gives no message.
  EXPECT_THAT(std::exchange(shownMessages, {}), SizeIs(2));
  screen.printers.jobs.clear();
  screen.printers.full = false;
  // Two pages are already done when this file is broken off, yet it is dropped as a whole, so
  // neither of them counts.
  escapeAtPage(3);
  RunBatch(DocType::invoice, "1:");
  EXPECT_THAT(TakePages(screen), IsEmpty());
  EXPECT_EQ(printedFlags(), "000");

  screen.printers.toFile = false;
  // On paper the first page is already out and cannot be taken back. That invoice counts as
  // printed, the other two do not.
  escapeAtPage(2);
  RunBatch(DocType::invoice, "1:");
  EXPECT_THAT(TakeFirstLines(screen), ElementsAre("1"));
  EXPECT_EQ(printedFlags(), "100");

  // The break must not strike again, as the next batch is to fail only because its form does not
  // exist.
  screen.loop.whilePolled = {};
  StoreRows(InvoiceFormBlock::number, std::vector{Entry("GONE")});
  RunBatch(DocType::invoice, "1:");
  ASSERT_THAT(shownMessages, SizeIs(1));
  EXPECT_EQ(shownMessages[0].number, msg::CannotFindOrOpen);
  EXPECT_EQ(printedFlags(), "100");
}

TEST_F(PrintJobs, ABatchAsksOnceAndIsOneFile) {
  auto form = FormWith("INV", {153});
  form->AskPrinter = 1;
  PrintAllOn(form);
  for (const int number : {1, 2, 3, 4}) invoice(number);
  RunBatch(DocType::invoice, ":2");
  ASSERT_THAT(screen.printers.jobs, SizeIs(2));
  // The printer is asked for with the first document, and the answer holds for the rest of the
  // batch.
  EXPECT_TRUE(screen.printers.jobs[0]->asked && !screen.printers.jobs[1]->asked);
  screen.printers.jobs.clear();

  // A change that another user stores during the printing is kept.
  screen.printers.toFile = true;
  screen.loop.whilePolled = [] {
    auto changed = Find<InvoiceVc>(3);
    // Alters the record only while the batch is running, after it may already have been read for
    // printing.
    changed->Comment = IsPrinting() ? "Meanwhile" : changed->Comment;
    StoreRecord(changed);
    // The printing goes on, as nothing is broken off.
    return false;
  };
  RunBatch(DocType::invoice, "1:");
  EXPECT_THAT(screen.printers.jobs, SizeIs(1));
  // The first two were printed above, and the batch leaves them out.
  EXPECT_THAT(TakeFirstLines(screen), ElementsAre("3", "4"));
  EXPECT_EQ(printedFlags(), "1111");
  // The printed flag has to be set on the record as it is stored by then. Writing back the one
  // read before printing would lose this remark.
  EXPECT_EQ(Find<InvoiceVc>(3)->Comment, "Meanwhile");
}

TEST_F(PrintJobs, ADocumentTakesOnlyARecordOfItsOwnRegister) {
  PrintAllOn(FormWith("ANY", {79}));
  Record<CustVc> customer;
  // The record is a customer and two of the types are made for customers in a batch, but
  // PrintDocument refuses all three before a job is begun.
  for (const int type : {DocType::invoice, DocType::customerStatement, DocType::customerLabels})
    EXPECT_FALSE(PrintDocument(type, CustVc::number, customer.buffer())) << type;
  EXPECT_THAT(screen.printers.jobs, IsEmpty());
}

// The user's choice of the output overrides the printer that the form names: a window only shows the documents, and the
// line printer prints them.
TEST_F(PrintJobs, TheOutputOfTheWindowIsHonoured) {
  PrintAllOn(FormWith("INV", {153}));
  for (const int number : {4711, 4712}) invoice(number);
  RunBatch(DocType::invoice, "4711:", [](RcVc &spec) { spec.Media = Medium::window; });
  EXPECT_THAT(screen.printers.jobs, IsEmpty());
  // Looking at an invoice in a window does not mark it, so the line printer can still print it as
  // new.
  EXPECT_EQ(printedFlags(), "00");
  EXPECT_TRUE(FindWindowOfClass(ReportClass));
  RunBatch(DocType::invoice, "4711", [](RcVc &spec) { spec.Media = Medium::linePrinter; });
  EXPECT_THAT(screen.machine.ports["LPT1"], testing::HasSubstr("4711"));
  EXPECT_EQ(printedFlags(), "10");
}

TEST_F(PrintJobs, TheCashRegisterIsOnlyToldOfItsOwnReceipts) {
  PrintAllOn(FormWith("INV", {153}));
  StoreRows(PrintersBlock::number, std::vector<PrintersBlock>{{.Printer = "TILL", .Port = "KLPT1"}});
  invoice(4711);
  RunBatch(DocType::invoice, "4711");
  // The output arrives at LPT1, so the K in the table is not a part of the port's name.
  EXPECT_THAT(screen.machine.ports["LPT1"], testing::HasSubstr("4711"));
  EXPECT_FALSE(printerPort.cashRegister);
  EXPECT_EQ(printedFlags(), "1");
}

TEST_F(PrintJobs, LabelsFillSheets) {
  PrintAllOn(FormWith("LABEL", {79, 135}));
  for (int i = 10; i < 40; i++) {
    // Gives category A to customers 10 and 11 only, which the second batch selects.
    Record<CustVc> customer(CustVc{.Code = std::to_string(i), .CustCat = i < 12 ? "A" : "B"});
    StoreRecord(customer);
  }
  Record<ContactVc> contact(ContactVc{.CustCode = "10", .Contact = "Eva"});
  StoreRecord(contact);

  RunBatch(DocType::customerLabels, "", [](RcVc &spec) { spec.RepVariant = 1, spec.Opt2 = 0; });
  // A reference into the list of jobs, to be used before TakePages empties it.
  const auto &second = screen.printers.jobs.at(1)->pages.at(0);
  // A sheet has 8 rows of 3 labels, so 24 customers fill the first and 34 begins the second. 38
  // stands one row below and one column to the right of 34, and the distances are those of a
  // single label.
  EXPECT_NEAR(second->find("38")->x - second->find("34")->x, 195, 3);
  EXPECT_EQ(second->find("38")->y - second->find("34")->y, 103);
  EXPECT_THAT(TakePages(screen), ElementsAre(SizeIs(8), ElementsAre("34|35|36", "37|38|39")));

  // The category is found although it is typed in lower case. Customer 10 gets a label of its own
  // and one for Eva. These two fill a row, so 11 begins the next.
  RunBatch(DocType::customerLabels, "", [](RcVc &spec) { spec.RepVariant = 7, spec.Opt3 = 1, spec.SelText3 = "a"; });
  EXPECT_THAT(TakePages(screen), ElementsAre(ElementsAre("10|10|Eva", "11")));
}

TEST_F(PrintJobs, ManyLabelsAreAskedForAndLoggedInOneLine) {
  PrintAllOn(FormWith("LABEL", {79}));
  Record<CustVc> customer(CustVc{.Code = "10"});
  StoreRecord(customer);
  Record<GoodsInVc> receipt(GoodsInVc{.SerNr = 1});
  AddRow(*receipt, {.ItemCode = "SCREW", .Qty = 100000});
  StoreRecord(receipt);

  // SerFrom holds the number of labels wanted for the customer.
  const auto copies = [](int count) { RunBatch(DocType::customer, "", [count](RcVc &spec) { spec.SerFrom = count; }); };
  shownMessages.clear();
  copies(2000000000);
  // A number as large as this is refused with a message, without asking.
  EXPECT_THAT(shownMessages, SizeIs(1));
  // One label is due for each piece received, 100000 here, and the user is asked first. His answer
  // is no, so nothing may be printed.
  screen.dialogs.answers = {desk::Answer::no};
  RunBatch(DocType::goodsReceiptLabel, "1");
  EXPECT_THAT(screen.dialogs.questions, ElementsAre(testing::HasSubstr("100000")));
  EXPECT_THAT(shownMessages, SizeIs(1)) << "nor is he told that there are none";
  EXPECT_THAT(screen.printers.jobs, IsEmpty());

  const auto lines = [&] { return std::ranges::count(screen.folder.read("ovrin.log"), '\n'); };
  // Only the difference matters, as the log may already hold lines.
  const auto before = lines();
  copies(30);
  EXPECT_THAT(screen.printers.jobs, SizeIs(30));
  EXPECT_EQ(lines(), before + 1);
}

} // namespace

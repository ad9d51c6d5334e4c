// The exports of invoices, orders, statistics and registers, on a company of a few records.
#include "exchange/lists/door.h"
#include "files.h"
#include "modules/sales/statistics.h"
#include "registers/ItemVc.h"
#include "registers/OpenInvVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/SuppPayVc.h"
#include "support/values.h"
#include "values/InvoiceKind.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;
using testing::Not;

class Lists : public testing::Test, protected TextFiles {
protected:
  Lists() {
    JoinListExports();
    import(AsFile("sysformat\n2|1|1|1|-|.| \n\n")); // in force from the next import on
    import(AsFile("cu2\nADA|Ada|Ann||Lane 1|Box 2|Town|||||11|12|SHOP\nBO|Bo\n\n"
                  "artikel2\nKIT|Kit|SET||||90|2|SETS\n\nPEG|Peg|PCS|5||3010|2.125|1|BITS|||1|SHELF\nRUV|"
                  "Fragile\n\nROPE|Rope|M\n\n\n"
                  "rec1\nKIT\nPEG|Pegs|4\nROPE|Rope|1.5\n\n\n"
                  "act\nADA|2005-01-10|09:30|AL|Ann|Call|TEL|1|Ada\nNOTE|x\nTID|1:30\n\nBO|2005-01-11|10:00|BE\n"));
    invoice(1, InvoiceKind::invoice, D(2005, 1, 10),
            {.ArtCode = "KIT", .Quant = 2, .Price = 90, .Sum = 180, .Spec = "Kit", .Recipe = "KIT"});
    invoice(2, InvoiceKind::credit, D(2005, 2, 10),
            {.ArtCode = "PEG", .Quant = 5, .Price = 2, .Sum = 10, .Spec = "Peg"});

    Record<OrderVc> order;
    order->SerNr = 7, order->OrdDate = D(2005, 1, 5), order->CustCode = "ADA", order->Addr0 = "Ada",
    order->OpenFlag = 1;
    AddRow(
        *order,
        {.RowKind = 1, .ArtCode = "PEG", .Quant = 10, .Price = "2.25"_m, .Sum = "22.5"_m, .ShipQty = 4, .Spec = "Peg"});
    AddRow(*order, {.RowKind = 1, .ArtCode = "ROPE", .Quant = 1, .ShipQty = 1, .Spec = "Rope"});
    StoreRecord(order);
    for (const auto &[number, supplier] : {std::pair(3, "ZED"), {4, "ABE"}}) {
      Record<POVc> purchase;
      purchase->SerNr = number, purchase->VECode = supplier, purchase->TransDate = D(2005, 1, 6),
      purchase->ReceivedFlag = number == 4;
      AddRow(*purchase, {.RowKind = 1,
                         .VEItemCode = "P1",
                         .ItemCode = "PEG",
                         .Qty = 50,
                         .Comment = "Peg",
                         .Price = 1,
                         .Sum = 50,
                         .ReceivedQty = 20,
                         .InReceiptsQty = 20});
      StoreRecord(purchase);
    }
  }

  static void invoice(int number, std::int16_t kind, const tLongDate &date, InvoiceVc::Row row) {
    Record<InvoiceVc> invoice;
    invoice->SerNr = number, invoice->InvType = kind, invoice->InvDate = invoice->TransDate = date, invoice->OKFlag = 1;
    invoice->CustCode = "ADA", invoice->Addr0 = "Ada", invoice->Addr1 = "Lane 1", invoice->SalesMan = "AL";
    invoice->NetSum = row.Sum, invoice->VATSum = row.Sum / 4, invoice->Total = row.Sum + invoice->VATSum;
    row.RowKind = 1, row.Margin = 1;
    AddRow(*invoice, row);
    StoreRecord(invoice);
    AddToStatistics(*invoice);
  }

  // Runs an export for January and February. `fields` are fields of the run specification (`RcVc`), such as `Opt3=1
  // SelText1=A:B`.
  std::string listed(int number, std::string_view fields = {}) {
    RcVc spec = {.rn = static_cast<std::int16_t>(number)};
    spec.sStartDate = D(2005, 1, 1), spec.sEndDate = D(2005, 2, 28);
    std::istringstream words{std::string(fields)};
    for (std::string name, value; std::getline(words >> std::ws, name, '=') >> value;) {
      const FieldDesc &field = *DescribeRecord(RcVc::number).find(name);
      Str2Field(reinterpret_cast<std::byte *>(&spec) + field.offset, field.type, field.length, value);
    }
    const std::string text = AsRead(exported(spec));
    return text.substr(0, text.find_last_not_of('\n') + 1);
  }
};

TEST_F(Lists, HaveTheirLines) {
  const struct {
    int number;
    std::string_view fields, lines;
  } cases[] = {
      {131, "RepVariant=1", "1|2005-01-10|ADA|Ada|180.00|45.00|225.00||\n2|2005-02-10|ADA|Ada|-10.00|-2.50|-12.50||"},
      {131, "RepVariant=1 SelText2=BO", ""},
      {134, "", "ADA|180.00|-10.00|"},
      {135, "SelText1=PEG", "PEG|0.00|-5.00|0.00|-10.00|"},
      {136, "SelText3=SHOP", "ADA|SHOP|Ada|Lane 1|Box 2|Town|Ann|11|12|"},
      {140, "Opt3=1 Opt4=1",
       "1|2005-01-10|ADA|Ada|1|PEG|8.00||90.00|180.00|0.0|Pegs|AL|0.00|||||0|\n"
       "1|2005-01-10|ADA|Ada|1|ROPE|3.00||90.00||0.0|Rope|AL|0.00|||||0|"},
      {140, "Opt3=1 Opt4=1 Opt6=1 SelText5=BITS RepVariant=1",
       "Ada|Lane 1|||2|2005-02-10|ADA|Ada|AL|-5|PEG|Peg|Fragile|"},
      {140, "Opt3=1 Opt6=1 Opt10=1", "2|2005-02-10|ADA|Ada|-10.00|-2.50|-12.50||"},
      {140, "Opt2=1 Opt4=1", ""},
      {145, "Opt6=1", "7|2005-01-05||ADA|Ada||||PEG|PCS|10.00|6.00|Peg|4.00|0.00|2.25||22.50||SHELF|"},
      {145, "Opt3=1 Opt5=1 Opt6=1",
       "7|2005-01-05||ADA|Ada||||PEG|PCS|10.00|6.00|Peg|4.00|0.00|2.25||22.50||SHELF|\n"
       "7|2005-01-05||ADA|Ada||||ROPE|M|1.00|0.00|Rope|1.00|0.00|0.0||0.00|||"},
      {145, "Opt1=1", ""},
      {145, "RepVariant=1", "Ada||||||7|2005-01-05|ADA|Ada||PEG|Peg|Fragile|"},
      {145, "RepVariant=2 SelText5=M Opt7=1", "ROPE:Rope"},
      {145, "RepVariant=2 Opt1=1", ""},
      {154, "", "ADA|Ada||||2.00|180.00|1.00|-5.00|-10.00|-1.00|-3.00|170.00|0.00|"},
      {154, "RepVariant=1 SelText2=PEG", "ADA|Ada||Peg|PEG|0.00|0.00|0.00|-5.00|-10.00|-1.00|-5.00|-10.00|-1.00|"},
      {160, "Opt4=1", "3|2005-01-06||ZED||PEG|P1|Peg|50.00|30.00|1.00|50.00|0.0||"},
      {160, "Opt5=1 Opt11=1 SelText2=ABE", "4|2005-01-06||ABE||PEG|P1|Peg|50.00|30.00|1.00|50.00|0.0||"},
      {160, "Opt5=1 SelText3=SETS", ""},
      {164, "Opt1=1 Opt2=1 SelText1=8:", ""},
      {173, "SelText2=AL", "ADA|2005-01-10|09:30|AL|Ann|Call|TEL|1|Ada|1:30|"},
  };
  for (const auto &[number, fields, lines] : cases) EXPECT_EQ(listed(number, fields), lines) << number << " " << fields;
  auto order = Find<OrderVc>(7);
  order->OpenFlag = 0;
  StoreRecord(order);
  EXPECT_THAT(listed(145, "Opt1=1 Opt3=1 Opt6=1"), HasSubstr("|ROPE|")) << "a finished one has all its rows";
}

TEST_F(Lists, OfWholeDocumentsCanBeReadByAnotherCompany) {
  Record<OpenInvVc> open;
  open->InvNr = 2;
  StoreRecord(open);
  const struct {
    std::string file;
    int invoices, orders, purchases;
  } cases[] = {
      {listed(131), 2, 0, 0},
      {listed(157), 1, 0, 0},
      {listed(162, "OKmode=1 Opt4=1 Opt9=1 Opt13=1"), 2, 1, 0},
      {listed(162, "Opt31=1 Opt4=1 Opt9=1"), 0, 0, 2},
      {"order1\n" + listed(164, "Opt1=1"), 0, 1, 0},
      {"po1\n" + listed(164, "Opt2=1"), 0, 0, 2},
  };
  for (const auto &[file, invoices, orders, purchases] : cases) {
    for (const Register number : {InvoiceVc::number, OrderVc::number, POVc::number}) DeleteAllRecords(number);
    import(AsFile(file));
    EXPECT_EQ(CountRecords(InvoiceVc::number), invoices) << file;
    EXPECT_EQ(CountRecords(OrderVc::number), orders) << file;
    EXPECT_EQ(CountRecords(POVc::number), purchases) << file;
  }
  EXPECT_THAT(shownMessages, testing::IsEmpty());
}

// Approved payments are sent to the bank even if they are posted later. So they are exported as approved, not as
// drafts.
TEST_F(Lists, ByDateTellPaymentsThatAreApprovedFromDrafts) {
  for (const int number : {1, 2, 3}) {
    Record<SuppPayVc> payment(SuppPayVc{.SerNr = number, .TransDate = D(2005, 1, 10)});
    payment->ApprovedFlag = number > 1, payment->OKFlag = number > 2;
    StoreRecord(payment);
  }
  const std::string approved = listed(162, "OKmode=1 Opt5=1"), drafts = listed(162, "Opt31=1 Opt5=1");
  const auto readBack = [&](const std::string &file) {
    DeleteAllRecords(SuppPayVc::number);
    import(AsFile(file));
    std::vector<int> found;
    for (auto &payment : Walk<SuppPayVc>()) found.push_back(payment->SerNr);
    return found;
  };
  EXPECT_THAT(readBack(approved), testing::ElementsAre(2, 3));
  EXPECT_THAT(readBack(drafts), testing::ElementsAre(1));
}

TEST_F(Lists, OfItemsComeBackChangedAndLeaveTheirRows) {
  std::string file = listed(158, "SelText3=BITS");
  EXPECT_THAT(file, AllOf(HasSubstr("artikelinfo1|\nPEG|Peg|PCS|5.00||3010|2.125|1|BITS|||1.00|SHELF||0|"),
                          Not(HasSubstr("KIT"))));
  import(AsFile(file.replace(file.find("2.125"), 5, "3") + "\nSET|New set" + std::string(22, '|') + "1"));
  EXPECT_EQ(Find<ItemVc>("PEG")->Price, 3);
  EXPECT_EQ(Find<ItemVc>("PEG").rows().size(), 1u);
  EXPECT_EQ(Find<ItemVc>("SET")->ItemType, 2);

  auto peg = Find<ItemVc>("PEG");
  peg->SerialMode = 2;
  peg->CostPrice = 3, peg->Group = "TOYS";
  StoreRecord(peg);
  import(AsFile("artikelinfo1|\nPEG|Peg|||||4\nSET|Set|||||5\n\n"));
  peg = Find<ItemVc>("PEG");
  EXPECT_EQ(peg->Price, 4);
  EXPECT_TRUE(peg->ItemType == 1 && peg->SerialMode == 2) << "a list of prices tells nothing of that";
  EXPECT_TRUE(peg->CostPrice == 3 && peg->Group == "TOYS");
  EXPECT_EQ(Find<ItemVc>("SET")->ItemType, 2);
  import(AsFile("artikelinfo1|\nPEG|Peg" + std::string(22, '|') + "1\nSET|Set|||||5|0\n\n"));
  EXPECT_TRUE(Find<ItemVc>("PEG")->ItemType == 2 && Find<ItemVc>("SET")->ItemType == 0);
}

} // namespace

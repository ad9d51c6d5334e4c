// What customers still have to pay.
#include "modules/sales/openinvoices.h"

#include "registers/CustHistVc.h"
#include "support/company.h"
#include "support/values.h"
#include "values/InvoiceKind.h"

#include <gmock/gmock.h>

namespace {

class OpenInvoices : public testing::Test {
protected:
  struct Sale {
    int number;
    std::int16_t kind;
    m4val total;
    int credits = -1;
    int discountDays = -1;
    m4val rate = Blank;
  };
  static void enter(const Sale &sale) {
    Record<InvoiceVc> invoice;
    invoice->SerNr = sale.number;
    invoice->InvType = sale.kind;
    invoice->CustCode = "ACME";
    invoice->Total = sale.total;
    invoice->VATSum = sale.total / 5;
    invoice->CredInv = sale.credits;
    invoice->InvDate = D(2005, 3, 1);
    invoice->PayDate = D(2005, 3, 31);
    invoice->CashDiscDays = sale.discountDays;
    invoice->ExchRate = sale.rate;
    EnterOpenInvoice(*invoice);
    StoreRecord(invoice);
    Record<CustHistVc> entry(CustHistVc{.DocNr = sale.number, .IVNr = sale.credits == -1 ? sale.number : sale.credits});
    StoreRecord(entry);
  }
  // The open invoice as a text. The last two numbers are days in March: the due date, and the last day for the
  // discount.
  static std::string open(int number) {
    const auto open = Find<OpenInvVc>(number);
    if (!open) return "none";
    const auto amount = [](const m4val &value) { return M4ValToText(value, 2).str(); };
    return amount(open->OpenVal) + " of " + amount(open->InvVal) + ", VAT " + amount(open->VATVal) + ", home " +
           amount(open->BaseOpenVal) + "; " + std::to_string(open->DueDate.day) + ", " +
           std::to_string(open->RebDate.day);
  }
  Company company;
};

TEST_F(OpenInvoices, FollowInvoicesCreditNotesAndPayments) {
  enter({1, InvoiceKind::invoice, 125, -1, 8, 900});
  EXPECT_EQ(open(1), "125.00 of 125.00, VAT 25.00, home 1125.00; 31, 9");
  enter({2, InvoiceKind::credit, 25, 1, -1, 1000});
  EXPECT_EQ(open(1), "100.00 of 100.00, VAT 20.00, home 875.00; 31, 9");
  EXPECT_EQ(open(2), "none");
  ChangeOpenInvoice(1, -40, 900);
  EXPECT_EQ(open(1), "60.00 of 100.00, VAT 20.00, home 515.00; 31, 9");
  ChangeOpenInvoice(1, -60, 900);
  EXPECT_EQ(open(1), "none");
  ChangeOpenInvoice(1, 15, 900);
  EXPECT_EQ(open(1), "15.00 of 100.00, VAT 20.00, home 135.00; 31, 9") << "paid back, and due as it was";
  enter({9, InvoiceKind::invoice, 50});
  for (const int number : {1, 9}) {
    auto moved = Find<InvoiceVc>(number);
    moved->PayDate = D(2005, 3, 20);
    MoveDueDate(*moved);
  }
  EXPECT_THAT(open(1), testing::EndsWith("; 20, 9"));
  EXPECT_THAT(open(9), testing::EndsWith("; 20, 20")) << "without a discount it is due on one day only";

  enter({3, InvoiceKind::cash, 50});
  enter({4, InvoiceKind::credit, 50, 3});
  enter({5, InvoiceKind::credit, 30});
  enter({6, InvoiceKind::credit, 20, 999});
  enter({7, InvoiceKind::interest, 10});
  enter({8, InvoiceKind::invoice, 0});
  EXPECT_EQ(open(3) + open(4) + open(8), "nonenonenone");
  EXPECT_EQ(open(5), "-30.00 of -30.00, VAT -6.00, home -30.00; 31, 31");
  EXPECT_EQ(open(6), "-20.00 of -20.00, VAT -4.00, home -20.00; 31, 31") << "its invoice is gone";
  EXPECT_EQ(open(7), "10.00 of 10.00, VAT 2.00, home 10.00; 31, 31");
}

TEST_F(OpenInvoices, TellWhatACustomerOwes) {
  EXPECT_TRUE(CustomerOpenBalance("ACME").open.isBlank());
  enter({1, InvoiceKind::invoice, 10, -1, -1, 900});
  enter({2, InvoiceKind::invoice, 50});
  ChangeOpenInvoice(2, -70, {});   // more than the invoice
  ChangeOpenInvoice(999, -70, {}); // no such invoice
  EXPECT_EQ(CustomerOpenBalance("ACME").open, 70);
  for (const auto &[number, days] : {std::pair(1, 0), {2, -1}}) {
    auto open = Find<OpenInvVc>(number);
    open->DueDate = DateAddDays(Today(), days);
    StoreRecord(open);
  }
  EXPECT_EQ(CustomerOpenBalance("ACME").overdue, -20) << "what is due today is not late";
  EXPECT_EQ(CountRecords(OpenInvVc::number), 2);
}

} // namespace

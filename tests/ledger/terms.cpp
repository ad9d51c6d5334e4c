#include "ledger/money/terms.h"

#include "blocks/SalesAccBlock.h"
#include "ledger/door.h"
#include "support/company.h"
#include "support/values.h"
#include "values/InvoiceKind.h"
#include "values/PaymentTermsKind.h"
#include "values/PurchaseInvoiceKind.h"

#include <gtest/gtest.h>

namespace {

class Terms : public testing::Test {
protected:
  Terms() {
    add("01", PaymentTermsKind::normal, 30);
    add("02", 0, 10, 2, 5);
    add("EM", PaymentTermsKind::endOfMonth, 30);
    add("EN", PaymentTermsKind::endOfMonth, -1);
    add("CR", PaymentTermsKind::credit, 0);
    add("NO", PaymentTermsKind::normal, -1);
    PayModesBlock modes[] = {{.PMCode = "B", .PMAccount = "1920", .PMText = "Bank", .PMInfo = "12-34"},
                             {.PMCode = "KX", .PMAccount = "1910", .PMText = "Cash"}};
    StoreBlock(PayModesBlock::number, modes, sizeof modes);
    SalesAccBlock settings{.UpdStockCred = 1};
    StoreSettings(settings);
  }
  void add(std::string_view code, std::int16_t kind, int days, const m4val &discount = Blank, int discountDays = -1) {
    Record<PayTermsVc> terms;
    terms->TermCode = code, terms->TermKind = kind, terms->TermDays = days;
    terms->TermDiscPrc = discount, terms->TermDiscDays = discountDays;
    InsertRecord(terms);
  }
  Company company;
};

TEST_F(Terms, GiveAnInvoiceItsDueDateAndKind) {
  const struct {
    const char *terms;
    tLongDate date;
    std::int16_t kind;
    const char *termsAfter;
    tLongDate due;
    int days;
    std::int16_t kindAfter;
  } cases[] = {
      {"01", D(2005, 3, 15), 1, "01", D(2005, 4, 14), 30, 1},  {"", D(2005, 3, 15), 1, "01", D(2005, 4, 14), 30, 1},
      {"XX", D(2005, 3, 15), 1, "01", D(2005, 4, 14), 30, 1},  {"EM", D(2005, 3, 15), 1, "EM", D(2005, 4, 30), 46, 1},
      {"EM", D(2005, 12, 10), 1, "EM", D(2006, 1, 30), 51, 1}, {"EN", D(2005, 3, 15), 1, "EN", D(2005, 3, 31), 16, 1},
      {"NO", D(2005, 3, 15), 2, "NO", D(2005, 3, 15), 0, 1},   {"CR", D(2005, 3, 15), 1, "CR", D(2005, 3, 15), 0, 3},
      {"KX", D(2005, 3, 15), 1, "KX", D(2005, 3, 15), 0, 2},  // a payment mode makes a cash invoice
      {"01", D(2005, 3, 15), 4, "01", D(2005, 4, 14), 30, 4}, // an interest invoice stays one
      {"CR", D(2005, 3, 15), 4, "CR", D(2005, 3, 15), 0, 3},  // unless the terms make it a credit note
  };
  for (const auto &c : cases) {
    InvoiceVc invoice{.InvDate = c.date, .PayDeal = c.terms, .InvType = c.kind};
    ApplyPaymentTerms(invoice);
    EXPECT_EQ(invoice.PayDeal, c.termsAfter) << c.terms;
    EXPECT_EQ(invoice.PayDate, c.due) << c.terms;
    EXPECT_EQ(invoice.PayDays, c.days) << c.terms;
    EXPECT_EQ(invoice.InvType, c.kindAfter) << c.terms;
    const bool isCredit = c.kindAfter == InvoiceKind::credit;
    EXPECT_EQ(invoice.CreditMark, isCredit ? "K" : "") << c.terms;
    EXPECT_EQ(invoice.UpdStock, isCredit) << c.terms;
  }
}

TEST_F(Terms, LeaveATypedDayUnlessTheInvoiceIsLater) {
  for (const auto &[date, due] :
       {std::pair(D(2005, 3, 20), D(2005, 3, 20)), {D(2005, 3, 21), D(2005, 4, 20)}, {D(2005, 3, 2), D(2005, 3, 20)}}) {
    InvoiceVc invoice{.InvDate = D(2005, 3, 1), .PayDeal = "01"};
    ApplyPaymentTerms(invoice);
    invoice.PayDate = D(2005, 3, 20), invoice.InvDate = date;
    MoveDueDateWithInvoice(invoice, D(2005, 3, 1));
    EXPECT_EQ(invoice.PayDate, due) << date.day;
  }
  InvoiceVc byTerms{.InvDate = D(2005, 3, 1), .PayDeal = "01"};
  ApplyPaymentTerms(byTerms);
  byTerms.InvDate = D(2005, 3, 2);
  MoveDueDateWithInvoice(byTerms, D(2005, 3, 1));
  EXPECT_EQ(byTerms.PayDate, D(2005, 4, 1));
}

TEST_F(Terms, GiveAPurchaseInvoiceItsDiscount) {
  PurchInvVc invoice{.InvDate = D(2005, 3, 30), .InvTotal = "1234.50"_m, .PayTerm = "02"};
  ApplyPurchaseInvoiceTerms(invoice);
  EXPECT_EQ(invoice.DiscSum, "24.69"_m);
  EXPECT_EQ(invoice.DiscDate, D(2005, 4, 4));
  EXPECT_EQ(invoice.DueDate, D(2005, 4, 9));

  invoice.PayTerm = "NO";
  ApplyPurchaseInvoiceTerms(invoice);
  EXPECT_EQ(invoice.DueDate, invoice.InvDate) << "at once, not the day before";
  EXPECT_TRUE(invoice.DiscDate.empty() && invoice.DiscSum.isBlank());

  invoice.PayTerm = "EM", invoice.InvDate = {};
  ApplyPurchaseInvoiceTerms(invoice);
  EXPECT_TRUE(invoice.DueDate.empty());

  invoice.InvType = PurchaseInvoiceKind::credit;
  TakeNewTerms(invoice, "02");
  EXPECT_EQ(invoice.InvType, PurchaseInvoiceKind::credit) << "as the user has said";
  TakeNewTerms(invoice, "CR");
  EXPECT_EQ(invoice.InvType, PurchaseInvoiceKind::invoice);
}

TEST_F(Terms, WithoutPercentTheyHaveNoCashDiscount) {
  AddRules(LedgerSetupRules());
  EXPECT_TRUE(NewRecord<PayTermsVc>()->TermDiscPrc.isBlank());
  add("00", PaymentTermsKind::normal, 30, 0, 0); // as older versions stored them
  PurchInvVc purchase{.InvDate = D(2005, 3, 30), .InvTotal = 100, .PayTerm = "00"};
  ApplyPurchaseInvoiceTerms(purchase);
  EXPECT_TRUE(purchase.DiscDate.empty() && purchase.DiscSum.isBlank());
  EXPECT_EQ(PayByDateOf(purchase), D(2005, 4, 29));
  InvoiceVc invoice{.InvDate = D(2005, 3, 30), .PayDeal = "00"};
  ApplyPaymentTerms(invoice);
  EXPECT_EQ(invoice.CashDiscDays, -1);
  EXPECT_TRUE(invoice.CashDiscPrc.isBlank());
}

TEST_F(Terms, PaymentModesFillInPayments) {
  SuppPayVc payment;
  ApplyPaymentMode(payment);
  EXPECT_EQ(payment.PayMode, "B");
  EXPECT_EQ(payment.Comment, "Bank");
  EXPECT_EQ(payment.PayModeInfo, "12-34");
  PersPayVc toPerson{.PayMode = "K"};
  ApplyPaymentMode(toPerson);
  EXPECT_EQ(toPerson.Comment, "Cash") << "the code of the payment has one character";
  EXPECT_EQ(FindPaymentModeByBank("Cash")->PMAccount, "1910");
  EXPECT_EQ(FindPaymentModeByBank("Post"), nullptr);

  StoreBlockHandle(PayModesBlock::number, {});
  payment = {};
  ApplyPaymentMode(payment);
  EXPECT_TRUE(payment.PayMode.empty());
}

} // namespace

// Totals of documents, worked out by hand to the cent.
#include "ledger/money/totals.h"

#include "blocks/CurrencyBlock.h"
#include "blocks/RoundOffBlock.h"
#include "blocks/VATCodesBlock.h"
#include "support/company.h"
#include "support/values.h"

#include <gtest/gtest.h>

namespace {

struct Amount {
  std::string_view code;
  m4val sum;
  std::int16_t kind = SalesRow::item;
};

class Totals : public testing::Test {
protected:
  Totals() {
    VATCodesBlock codes[] = {{.VATCode = "1", .NetPrc = 25, .GrossPrc = Blank},
                             {.VATCode = "2", .NetPrc = 12, .GrossPrc = Blank},
                             {.VATCode = "0", .NetPrc = 0, .GrossPrc = Blank}};
    StoreBlock(VATCodesBlock::number, codes, sizeof codes);
    CurrencyBlock currencies[] = {{.CurrencyCode = "USD", .CurrencyRounding = 2}};
    StoreBlock(CurrencyBlock::number, currencies, sizeof currencies);
    roundTotalsTo(2);
  }
  static void roundTotalsTo(int decimals) {
    RoundOffBlock settings{.TotalRounding = static_cast<std::int16_t>(decimals), .VATRounding = 2};
    StoreSettings(settings);
  }
  template <class T> static Record<T> with(std::initializer_list<Amount> amounts) {
    Record<T> document;
    for (const Amount &amount : amounts) {
      typename T::Row row;
      row.RowKind = amount.kind;
      row.VATCode = amount.code;
      row.Sum = amount.sum;
      AddRow(*document, row);
    }
    return document;
  }
  Company company;
};

// Checks NetSum, VATFreeSum, VATSum, Total, GrossSum and RoundOff of invoices.
TEST_F(Totals, OfInvoicesTellWhatCarriesVat) {
  const std::initializer_list<Amount> rows = {
      {"1", "99.99"_m}, {"2", "50.50"_m}, {"0", 10}, {"1", 7, 2}, {"1", "-0.50"_m, SalesRow::downPayment}};
  const struct {
    std::int16_t inclVat, salesKind;
    m4val net, vatFree, vat, total, gross;
  } cases[] = {
      // VAT is added: 25 percent of 99.49 is 24.8725, 12 percent of 50.50 is 6.06
      {0, 0, "159.99"_m, 10, "30.93"_m, "190.92"_m, Blank},
      {0, 1, "159.99"_m, Blank, 0, "159.99"_m, Blank},
      // VAT is included: 19.898 in 99.49, 5.4107 in 50.50
      {1, 0, "149.99"_m, 10, "25.31"_m, "159.99"_m, "159.99"_m},
      // The customer pays each row without its VAT: 20.00 less of 99.99, 5.41 less of 50.50, and 0.10 more of -0.50.
      {1, 2, "149.99"_m, 10, "25.31"_m, "134.68"_m, "134.68"_m},
  };
  for (const auto &expected : cases) {
    SCOPED_TRACE(testing::Message() << "including VAT " << expected.inclVat << ", kind " << expected.salesKind);
    auto invoice = with<InvoiceVc>(rows);
    invoice->InclVAT = expected.inclVat;
    invoice->SalesKind = expected.salesKind;
    SumTotals(*invoice);
    EXPECT_EQ(invoice->NetSum, expected.net);
    EXPECT_EQ(invoice->VATFreeSum, expected.vatFree);
    EXPECT_EQ(invoice->VATSum, expected.vat);
    EXPECT_EQ(invoice->Total, expected.total);
    EXPECT_EQ(invoice->GrossSum, expected.gross);
    EXPECT_EQ(invoice->RoundOff, 0);
  }
}

// An order has the same total as its invoice, also when the VAT code has a second percentage (`ExtraPrc`).
TEST_F(Totals, OfOrdersHaveTheSecondPercentageToo) {
  VATCodesBlock codes[] = {{.VATCode = "1", .NetPrc = 25, .GrossPrc = Blank, .ExtraPrc = 3}};
  StoreBlock(VATCodesBlock::number, codes, sizeof codes);
  for (const std::int16_t inclVat : {0, 1})
    for (const std::int16_t salesKind : {0, 1}) {
      auto order = with<OrderVc>({{"1", 2000}});
      auto invoice = with<InvoiceVc>({{"1", 2000}});
      order->InclVAT = invoice->InclVAT = inclVat;
      order->SalesKind = invoice->SalesKind = salesKind;
      SumTotals(*order);
      SumTotals(*invoice);
      EXPECT_EQ(order->Total, invoice->Total) << inclVat << salesKind;
    }
}

TEST_F(Totals, AreRoundedAsTheCurrencyIs) {
  const struct {
    int rounding;
    std::string_view currency;
    m4val sum, total, roundOff;
  } cases[] = {
      {CashRounding, "", "101.02"_m, 101, "-0.02"_m},       {CashRounding, "", "101.03"_m, "101.05"_m, "0.02"_m},
      {CashRounding, "", "101.08"_m, "101.10"_m, "0.02"_m}, {0, "USD", "101.08"_m, "101.08"_m, 0},
      {CashRounding, "XXX", "101.08"_m, 101, "-0.08"_m},
  };
  for (const auto &[rounding, currency, sum, total, roundOff] : cases) {
    roundTotalsTo(rounding);
    auto invoice = with<InvoiceVc>({{"0", sum}});
    invoice->CurncyCode = currency;
    SumTotals(*invoice);
    EXPECT_EQ(invoice->Total, total);
    EXPECT_EQ(invoice->RoundOff, roundOff);
  }
}

TEST_F(Totals, CountFreightLikeARow) {
  auto invoice = with<InvoiceVc>({{"1", 100}});
  invoice->FrPrice = 20;
  invoice->FrVATCode = "2";
  SumTotals(*invoice);
  EXPECT_EQ(invoice->NetSum, 120);
  EXPECT_EQ(invoice->VATSum, "27.40"_m);
}

TEST_F(Totals, OfOrdersHaveVatAtHomeOnly) {
  auto order = with<OrderVc>({{"1", "10.01"_m}, {"1", "10.01"_m}}); // 20.02 at 25 percent is 5.005
  SumTotals(*order);
  EXPECT_EQ(order->VATSum, "5.01"_m);
  EXPECT_EQ(order->Total, "25.03"_m);
  order->SalesKind = 1;
  SumTotals(*order);
  EXPECT_EQ(order->VATSum, Blank);
  EXPECT_EQ(order->Total, "20.02"_m);
  order->InclVAT = 1;
  SumTotals(*order);
  EXPECT_EQ(order->Total, "16.02"_m) << "the customer pays the price without its VAT";

  auto purchase = with<POVc>({{"1", "10.01"_m}, {"1", "10.01"_m}});
  SumTotals(*purchase);
  EXPECT_EQ(purchase->VATSum, 5) << "2.50 for each row";
  purchase->SalesKind = 1;
  SumTotals(*purchase);
  EXPECT_EQ(purchase->VATSum, Blank);
  EXPECT_EQ(purchase->Total, "20.02"_m);

  RememberedSettings<RoundOffBlock>().VATRounding = 0;
  purchase = with<POVc>({{"1", "10.01"_m}});
  SumTotals(*purchase);
  EXPECT_EQ(purchase->VATSum, 3) << "in whole units";

  auto empty = with<QTVc>({});
  empty->InclVAT = 1;
  SumTotals(*empty);
  EXPECT_EQ(empty->NetSum, Blank);
  EXPECT_EQ(empty->Total, Blank);
}

} // namespace

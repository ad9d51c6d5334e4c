// Sales documents, customers and prices have to be the same whether they are typed, sent as text commands, or read from
// a text file (waysin.h).
#include "classes/contracts.h"
#include "classes/orders.h"
#include "classes/sales.h"
#include "classes/stock.h"
#include "database/records/records.h"
#include "registers/ContractVc.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "registers/OrderVc.h"
#include "registers/PercentRuleVc.h"
#include "registers/PriceListVc.h"
#include "registers/PriceVc.h"
#include "registers/ProFormaVc.h"
#include "registers/QTVc.h"
#include "waysin.h"

namespace {

// Adds the customer PRIVATE, whose prices include VAT, screws that are sold by the hundred, and an insurance that costs
// a tenth of the insured goods.
void AddWhatIsSold() {
  Record<PriceListVc> list(PriceListVc{.Code = "GROSS", .InclVAT = 1});
  StoreRecord(list);
  Record<CustVc> customer(CustVc{.Code = "PRIVATE", .Name = "Ada", .PayDeal = "30", .PriceList = "GROSS"});
  StoreRecord(customer);
  Record<ItemVc> screws(ItemVc{.Code = "SCREW", .Name = "Screw", .Price = 80, .PriceQty = 100});
  StoreRecord(screws);
  Record<PercentRuleVc> rule(PercentRuleVc{.Code = "TENTH"});
  AddRow(*rule, {.Percent = 10});
  StoreRecord(rule);
  Record<ItemVc> insurance(ItemVc{.Code = "INSURE", .Name = "Insurance", .PriceRule = "TENTH"});
  StoreRecord(insurance);
}

} // namespace

TEST_P(WaysIn, OfOrders) {
  using Order = OrderVc;
  using Row = OrderVc::Row;
  AddWhatIsSold();
  const Value fiveTents{0, &Row::Quant, "5"};
  comeInAlike(OrderClass, {{.name = "in euros",
                            .values = {{&Order::OrdDate, "2026-06-03"},
                                       {&Order::CustCode, "2001"},
                                       {0, &Row::ArtCode, "tent3"},
                                       {0, &Row::Quant, "2"}},
                            .change = fiveTents},
                           {.name = "with a sum, and VAT in the prices",
                            .values = {{&Order::CustCode, "private"},
                                       {0, &Row::ArtCode, "TENT3"},
                                       {0, &Row::Quant, "2"},
                                       {0, &Row::Price, "4000"},
                                       {1, &Row::ArtCode, "SCREW"},
                                       {1, &Row::Quant, "1000"},
                                       {1, &Row::Sum, "900"}},
                            .change = fiveTents},
                           {.name = "with an insurance for what stands below",
                            .values = {{&Order::CustCode, "1001"},
                                       {0, &Row::ArtCode, "insure"},
                                       {0, &Row::Quant, "1"},
                                       {1, &Row::ArtCode, "tent3"},
                                       {1, &Row::Quant, "2"},
                                       {2, &Row::ArtCode, "screw"},
                                       {2, &Row::Quant, "100"}},
                            .change = {1, &Row::Quant, "5"}}});
}

TEST_P(WaysIn, OfInvoices) {
  using Invoice = InvoiceVc;
  using Row = InvoiceVc::Row;
  AddWhatIsSold();
  const Value fiveTents{0, &Row::Quant, "5"};
  comeInAlike(InvoiceClass, {{.name = "of last month, in euros",
                              .values = {{&Invoice::InvDate, "2026-05-20"},
                                         {&Invoice::CustCode, "2001"},
                                         {0, &Row::ArtCode, "tent3"},
                                         {0, &Row::Quant, "2"}},
                              .change = fiveTents},
                             {.name = "from another price list",
                              .values = {{&Invoice::CustCode, "1001"},
                                         {&Invoice::PriceList, "GROSS"},
                                         {0, &Row::ArtCode, "TENT3"},
                                         {0, &Row::Quant, "1"},
                                         {1, &Row::ArtCode, "SCREW"},
                                         {1, &Row::Quant, "250"},
                                         {1, &Row::Price, "100"}},
                              .change = {&Invoice::InvDate, "2026-06-01"}}});
}

TEST_P(WaysIn, OfQuotationsAndContracts) {
  AddWhatIsSold();
  comeInAlike(QuotationClass, {{.name = "quotation",
                                .values = {{&QTVc::CustCode, "private"},
                                           {0, &QTVc::Row::ArtCode, "tent3"},
                                           {0, &QTVc::Row::Quant, "2"},
                                           {0, &QTVc::Row::Sum, "8000"}},
                                .change = {0, &QTVc::Row::vRebate, "10"}}});
  comeInAlike(ContractClass, {{.name = "contract",
                               .values = {{&ContractVc::CustCode, "2001"},
                                          {0, &ContractVc::Row::ArtCode, "work"},
                                          {0, &ContractVc::Row::Quant, "2"}},
                               .change = {0, &ContractVc::Row::Quant, "3"}}});
}

// A pro forma invoice cannot be changed in its window. If another program changes a total, it is worked out again.
TEST_P(WaysIn, OfProFormaInvoices) {
  using Row = ProFormaVc::Row;
  const Value worksOutItself{&ProFormaVc::VATFreeSum, ""};
  AddWhatIsSold();
  comeInAlike(ProFormaClass,
              {{.name = "in euros",
                .values = {{&ProFormaVc::CustCode, "2001"}, {0, &Row::ArtCode, "tent3"}, {0, &Row::Quant, "2"}},
                .change = worksOutItself},
               {.name = "with a price",
                .values = {{&ProFormaVc::CustCode, "private"},
                           {0, &Row::ArtCode, "SCREW"},
                           {0, &Row::Quant, "250"},
                           {0, &Row::Price, "9"}},
                .change = worksOutItself}});
}

TEST_P(WaysIn, OfCustomersAndPrices) {
  AddWhatIsSold();
  comeInAlike(CustomerClass, {{.name = "customer",
                               .values = {{&CustVc::Code, "web1"}, {&CustVc::Name, "Ada"}, {&CustVc::PayDeal, "30"}},
                               .change = {&CustVc::Name, "Ada Lovelace"}}});
  comeInAlike(PriceClass,
              {{.name = "price",
                .values = {{&PriceVc::PriceList, "gross"}, {&PriceVc::ArtCode, "tent3"}, {&PriceVc::Price, "4500"}},
                .change = {&PriceVc::Price, "4400"}}});
}

// Purchase orders, purchase invoices, supplier payments and suppliers have to be the same whether they are typed, sent
// as text commands, or read from a text file (waysin.h).
#include "classes/purchase.h"
#include "database/records/records.h"
#include "registers/ExchRateVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"
#include "registers/POVc.h"
#include "registers/PurchInvVc.h"
#include "registers/SuppPayVc.h"
#include "registers/SupplierVc.h"
#include "waysin.h"

namespace {

// Adds the supplier BERG, who sells screws in packs of ten for dollars. His own code for them is B7. His invoices are
// under reverse charge, so the company owes the VAT itself.
void AddSupplier() {
  // The supplier and the item are stored before the record that links them, which names both. The
  // supplier's dollars are what makes the orders and invoices below foreign, as none of them gives
  // a currency itself.
  Record<SupplierVc> supplier(SupplierVc{.Code = "BERG",
                                         .Name = "Berg & Co",
                                         .PayTerm = "30",
                                         .VATKind = 1,
                                         .BankAccount = "555-1",
                                         .PurchAcc = "2445",
                                         .CurncyCode = "USD"});
  StoreRecord(supplier);
  // The rate is dated 1 June 2026, before the documents of this supplier, which are from 3 June
  // on. They would need another rate if their dates were moved to May.
  Record<ExchRateVc> rate(ExchRateVc{.CurncyCode = "USD", .TransDate = {1, 6, 2026}, .ExchRate = 1050});
  StoreRecord(rate);
  Record<ItemVc> screws(ItemVc{.Code = "SCREW", .Name = "Screw", .PriceQty = 100});
  StoreRecord(screws);
  // The link between SCREW and B7. An order that gives B7 alone can find its item through this
  // record. UnitFactor is the ten screws in a pack, so 2500 screws are 250 packs.
  Record<ItemSupplierVc> source(ItemSupplierVc{.ItemCode = "SCREW",
                                               .VECode = "BERG",
                                               .VEItemCode = "B7",
                                               .Description = "Hex screw",
                                               .PurchPrice = 80,
                                               .UnitFactor = 10});
  StoreRecord(source);
}

// Stores an approved invoice, so that a payment has something to pay. No window is involved, so
// currency and VAT kind are copied from the supplier here, and the supplier has to be stored
// before the call.
Record<PurchInvVc> Owe(std::string_view supplier, int total, std::string_view vatCode) {
  auto invoice = NewRecord<PurchInvVc>();
  invoice->VECode = supplier, invoice->CurncyCode = Find<SupplierVc>(supplier)->CurncyCode;
  invoice->InvTotal = total, invoice->InvoiceNr = "A-1", invoice->OKFlag = 1;
  invoice->VATKind = Find<SupplierVc>(supplier)->VATKind;
  // One row carries the whole total, so the rows and InvTotal agree. The quantity is explicitly
  // blank, which is not the same as 0.
  AddRow(*invoice, {.RowKind = 1, .Account = "5410", .Sum = total, .Qty = m4val::blank(), .VATCode = vatCode});
  // The record is returned after the insert, so the callers can read its SerNr from it.
  EXPECT_EQ(InsertRecord(invoice), 0);
  return invoice;
}

} // namespace

TEST_P(WaysIn, OfPurchaseOrders) {
  using Row = POVc::Row;
  AddSupplier();
  // Row 0 of the first order has no item code, so each way has to find SCREW through B7. Its 2500
  // screws become 3000, or 300 packs. In the second order, 2 at 2000 would be 4000, but the sum
  // says 3900. Its other row has a sum and no price: 250 for 500 screws is 0.50 each, and the
  // change to 300 makes that 0.60.
  comeInAlike(PurchOrderClass, {{.name = "in dollars, by the code of the supplier",
                                 .values = {{&POVc::TransDate, "2026-06-03"},
                                            {&POVc::VECode, "berg"},
                                            {0, &Row::VEItemCode, "B7"},
                                            {0, &Row::Qty, "2500"},
                                            {1, &Row::ItemCode, "tent3"},
                                            {1, &Row::Qty, "2"}},
                                 .change = {0, &Row::Qty, "3000"}},
                                {.name = "with a sum and no price",
                                 .values = {{&POVc::VECode, "502"},
                                            {0, &Row::ItemCode, "TENT3"},
                                            {0, &Row::Qty, "2"},
                                            {0, &Row::Price, "2000"},
                                            {0, &Row::Sum, "3900"},
                                            {1, &Row::ItemCode, "screw"},
                                            {1, &Row::Qty, "500"},
                                            {1, &Row::Sum, "250"}},
                                 .change = {1, &Row::Sum, "300"}}});
}

TEST_P(WaysIn, OfPurchaseInvoices) {
  using T = PurchInvVc;
  AddSupplier();
  // The first two invoices total 1250 with a row of 1000, which leaves 250 for VAT. The second
  // names no account, so the row has to take the supplier's. In the third the row equals the
  // total, as the supplier charges no VAT. Its change moves the date from 3 to 5 June, so the rate
  // has to be looked up again.
  comeInAlike(PurchInvoiceClass, {{.name = "of last month",
                                   .values = {{&T::InvDate, "2026-05-20"},
                                              {&T::VECode, "502"},
                                              {&T::InvTotal, "1250"},
                                              {0, &T::Row::Account, "5410"},
                                              {0, &T::Row::Sum, "1000"}},
                                   .change = {&T::PayTerm, "10"}},
                                  {.name = "on the account of the supplier",
                                   .values = {{&T::VECode, "502"}, {&T::InvTotal, "1250"}, {0, &T::Row::Sum, "1000"}},
                                   .change = {&T::PayTerm, "20"}},
                                  {.name = "in dollars, under reverse charge",
                                   .values = {{&T::InvDate, "2026-06-03"},
                                              {&T::VECode, "berg"},
                                              {&T::InvTotal, "1000"},
                                              {0, &T::Row::Account, "5410"},
                                              {0, &T::Row::Sum, "1000"}},
                                   .change = {&T::InvDate, "2026-06-05"}}});
}

TEST_P(WaysIn, OfSupplierPayments) {
  using T = SuppPayVc;
  using Row = SuppPayVc::Row;
  // Has to come before the calls of Owe, which read currency and VAT kind from BERG.
  AddSupplier();
  // The invoices are made once, before any payment comes in, and their numbers become the texts
  // that the payments name. Both are approved and still open in full.
  const std::string abroad = std::to_string(Owe("BERG", 1000, "R")->SerNr);
  const std::string atHome = std::to_string(Owe("502", 700, "0")->SerNr);
  // The first payment is a part, 400 of the 1000 dollars and 500 after the change, with a bank fee
  // beside it. The second names the invoice and no sum, so each way has to fill in the open 700.
  // Its change is only the date, and the sum must stay.
  comeInAlike(SuppPaymentClass,
              {{.name = "in dollars",
                .values = {{&T::TransDate, "2026-06-20"},
                           {&T::PayMode, "b"},
                           {0, &Row::InvSerNr, abroad},
                           {0, &Row::Sum, "400"},
                           {&T::BankFee, "50"}},
                .change = {0, &Row::Sum, "500"}},
               {.name = "of all that is open",
                .values = {{&T::TransDate, "2026-06-20"}, {&T::PayMode, "B"}, {0, &Row::InvSerNr, atHome}},
                .change = {&T::TransDate, "2026-06-22"}}});
}

TEST_P(WaysIn, OfSuppliersAndTheirItems) {
  // Needed for the second call, which names BERG. That supplier sells only SCREW so far, so its
  // pair with TENT3 is a new record.
  AddSupplier();
  // Code and name are all that is given, so the three ways are compared mainly in what they fill
  // in themselves.
  comeInAlike(SupplierClass, {{.name = "supplier",
                               .values = {{&SupplierVc::Code, "nord"}, {&SupplierVc::Name, "Nord"}},
                               .change = {&SupplierVc::PayTerm, "30"}}});
  // The values are just the two codes that tell which item and which supplier. The price is
  // missing at first and comes with the change.
  comeInAlike(ItemSupplierClass, {{.name = "item at a supplier",
                                   .values = {{&ItemSupplierVc::ItemCode, "tent3"}, {&ItemSupplierVc::VECode, "berg"}},
                                   .change = {&ItemSupplierVc::PurchPrice, "12"}}});
}

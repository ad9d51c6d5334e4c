// Receipts and cash transactions have to be the same whether they are typed, sent as text commands, or read from a text
// file (waysin.h).
#include "classes/cash.h"
#include "classes/sales.h"
#include "database/records/records.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/CounterVc.h"
#include "registers/CustVc.h"
#include "registers/OpenInvVc.h"
#include "registers/ReceiptVc.h"
#include "waysin.h"

// Returns the number of an open invoice of the customer. The invoices of these tests have no cash discount, as only the
// window of receipts adds a row for that.
static std::string OpenInvoiceOf(std::string_view customer) {
  // Goes through the customer's open invoices and takes the first with more than 100 open. That
  // bound lies above the 20, 50 and 70 that OfReceipts enters on its invoices.
  for (auto &open : Walk(OpenInvVc::By::CustCode, customer))
    if (open->OpenVal > 100) return std::to_string(open->InvNr);
  // A customer without such an invoice gives an empty text.
  return {};
}

TEST_P(WaysIn, OfReceipts) {
  using Row = ReceiptVc::Row;
  // The last document has a row with a customer and no invoice, which is money on account.
  // Customer 1001 is therefore set up for that before any receipt comes in.
  auto customer = Find<CustVc>("1001");
  customer->OnAccount = 1;
  StoreRecord(customer);
  // The numbers are looked up once, before the first receipt, so all three ways pay the same
  // invoices.
  const std::string ofAbroad = OpenInvoiceOf("2001"), ofHome = OpenInvoiceOf("1001");
  // The first receipt gives no sum, so the program has to find what is open, and the change then
  // sets 20. The second gives the bank's figures instead of a rate, and they come after the rows
  // because values follow the order of the window. The third has a row of 70 for an invoice and
  // one of 30 without, which becomes 40.
  comeInAlike(ReceiptClass, {{.name = "of all that is open, in euros",
                              .values = {{&ReceiptVc::TransDate, "2026-06-25"}, {0, &Row::InvNr, ofAbroad}},
                              .change = {0, &Row::RecVal, "20"}},
                             {.name = "of a part, as the bank tells it",
                              .values = {{0, &Row::InvNr, ofAbroad},
                                         {0, &Row::RecVal, "50"},
                                         {&ReceiptVc::BankFee, "15"},
                                         {&ReceiptVc::BankSum, "540"}},
                              .change = {&ReceiptVc::BankFee, "10"}},
                             {.name = "late, and with money on account",
                              .values = {{&ReceiptVc::PayMode, "b"},
                                         {0, &Row::InvNr, ofHome},
                                         {0, &Row::PaidDate, "2026-06-29"},
                                         {0, &Row::RecVal, "70"},
                                         {1, &Row::CustCode, "1001"},
                                         {1, &Row::RecVal, "30"}},
                              .change = {1, &Row::RecVal, "40"}}});
}

TEST_P(WaysIn, OfCash) {
  // The counter has to be there first, as both documents below name it, once as "shop" and once as
  // "SHOP".
  Record<CounterVc> counter(CounterVc{.Code = "SHOP", .Name = "Sales in the shop", .AccNumber = "3001"});
  StoreRecord(counter);
  // No date is given, so each way has to fill in the same one. The change halves the total from
  // 250 to 125 with the VAT code kept, so what follows from the total has to be worked out anew.
  comeInAlike(CLInDClass, {{.name = "comes in",
                            .values = {{&CashInVc::PayMode, "c"},
                                       {&CashInVc::CounterCode, "shop"},
                                       {&CashInVc::Total, "250"},
                                       {&CashInVc::VATCode, "1"},
                                       {&CashInVc::CustCode, "1001"}},
                            .change = {&CashInVc::Total, "125"}}});
  // Unlike the receipt above, this one has a date and no VAT code, so the ways also have to agree
  // on what a missing code means.
  comeInAlike(CashOutClass, {{.name = "goes out",
                              .values = {{&CashOutVc::TransDate, "2026-06-20"},
                                         {&CashOutVc::PayMode, "C"},
                                         {&CashOutVc::CounterCode, "SHOP"},
                                         {&CashOutVc::Total, "80"},
                                         {&CashOutVc::CustCode, "1001"}},
                              .change = {&CashOutVc::Total, "90"}}});
}

#include "exchange/older/sections.h"

#include "exchange/import/import.h"
#include "exchange/sectionnames.h"
#include "messages/Import.h"
#include "registers/TransactionVc.h"

static constexpr std::string_view purchaseHeads = "lfakthuvud", purchaseRows = "lfaktrader";

bool OlderSections::read(std::string_view name) {
  const std::pair<std::string_view, std::function<void()>> readers[] = {
      {"anv",
       [] {
         ReadUsers(
             "UserName Password AccessGroup DocUserCode PrefOrderNr PrefShipmentNr PrefInvoiceNr PrefGoodsReceiptNr "
             "PrefReceiptNr PrefTransactionNr PrefPurchaseInvNr PrefSupplierPaymentNr Spare");
       }},
      {"salesman", [] { ReadUsers("UserName Spare CommPct"); }},
      {"signs1", [] { ReadUsers("UserName"); }},
      {itemLines, ReadItemLines},
      {"price1", ReadItemPrices},
      {"prislista1", ReadSecondPriceList},
      {"f\xF6retag1", ReadCompanyLine},
      {"f\xF6retag2", [] { ReadCompanyWithYear(2); }},
      {"f\xF6retag3", [] { ReadCompanyWithYear(3); }},
      {"serier1", ReadStartingNumbers},
      {"levSR1", ReadPurchaseNumbers},
      {"p\xE5mtext1", ReadReminderTexts},
      {"p\xE5mstat", ReadReminderStates},
      {"verserier", ReadNumberSeries},
      {"serier3", [this] { readSeriesOfLedger(); }},
      {"insaldon2", ReadOpeningBalances},
      {"okfakt", [this] { readInvoicesToApprove(); }},
      {purchaseHeads, [this] { readPurchaseInvoiceHeads(); }},
      {purchaseRows, [this] { readPurchaseInvoiceRows(); }},
  };
  for (const auto &[known, read] : readers)
    if (known == name) {
      read();
      ShowImported(name);
      return true;
    }
  return false;
}

// Payments and the like count on the invoices that stood before them.
void OlderSections::beforeSection(std::string_view name) {
  if (name != purchaseHeads && name != purchaseRows) storePurchaseInvoiceHeads();
}

void OlderSections::finish() {
  storePurchaseInvoiceHeads();
  TellCount(msg::RowsWithoutInvoice, rowsWithoutInvoice_);
}

bool OlderSections::takes(Register number, void *record) {
  if (number == PurchInvVc::number && !RecordExists(number, record))
    newPurchaseInvoices_.insert(static_cast<PurchInvVc *>(record)->SerNr);
  return number == TransactionVc::number && hasLedgerSeries_ && storeAsSimulation(record);
}

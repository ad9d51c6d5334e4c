/*
 * Finds the reader for a section of an older file by looking up its name in a table, which pairs
 * each name with a check of the user's rights and a function. Some readers work on the object
 * itself, since the heads and rows of purchase invoices come in separate sections and the heads
 * wait in between. So beforeSection() has to precede each section, and finish() has to follow the
 * last one.
 */
#include "exchange/older/sections.h"

#include "blocks/CompanyBlock.h"
#include "blocks/LastNumbersBlock.h"
#include "blocks/ReminderTextBlock.h"
#include "blocks/TransactionNrBlock.h"
#include "database/network/needs.h"
#include "exchange/import/import.h"
#include "exchange/sectionnames.h"
#include "messages/Import.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "registers/PriceListVc.h"
#include "registers/TransactionVc.h"
#include "registers/UserVc.h"
#include "windows/frame/access.h"

static constexpr std::string_view purchaseHeads = "lfakthuvud", purchaseRows = "lfaktrader";

// A type that declares By is checked as a register, any other type as a settings block.
template <class T> static bool May() {
  if constexpr (requires { typename T::By; })
    return MayImportRecordsOf(T::number);
  else
    return MayChangeSettings(T::number);
}

// The functions capture this, so the table must not outlive the object. In the names, \xE5 and
// \xF6 are single bytes: a name in UTF-8 would not match.
std::vector<OlderSections::Reader> OlderSections::readers() {
  return {
      {"anv", May<UserVc>,
       [this] {
         ReadUsers(
             incoming_,
             "UserName Password AccessGroup DocUserCode PrefOrderNr PrefShipmentNr PrefInvoiceNr PrefGoodsReceiptNr "
             "PrefReceiptNr PrefTransactionNr PrefPurchaseInvNr PrefSupplierPaymentNr Spare");
       }},
      {"salesman", May<UserVc>, [this] { ReadUsers(incoming_, "UserName Spare CommPct"); }},
      {"signs1", May<UserVc>, [this] { ReadUsers(incoming_, "UserName"); }},
      {itemLines, May<ItemVc>, [this] { ReadItemLines(incoming_); }},
      {"price1", May<ItemVc>, [this] { ReadItemPrices(incoming_); }},
      {"prislista1", May<PriceListVc>, ReadSecondPriceList},
      {"f\xF6retag1", May<CompanyBlock>, ReadCompanyLine},
      {"f\xF6retag2", May<CompanyBlock>, [] { ReadCompanyWithYear(2); }},
      {"f\xF6retag3", May<CompanyBlock>, [] { ReadCompanyWithYear(3); }},
      {"serier1", May<LastNumbersBlock>, ReadStartingNumbers},
      {"levSR1", May<LastNumbersBlock>, ReadPurchaseNumbers},
      {"p\xE5mtext1", May<ReminderTextBlock>, ReadReminderTexts},
      {"p\xE5mstat", May<InvoiceVc>, ReadReminderStates},
      {"verserier", May<TransactionNrBlock>, ReadNumberSeries},
      {"serier3", May<TransactionNrBlock>, [this] { readSeriesOfLedger(); }},
      {"insaldon2", May<TransactionVc>, ReadOpeningBalances},
      {"okfakt", May<InvoiceVc>, [this] { readInvoicesToApprove(); }},
      {purchaseHeads, May<PurchInvVc>, [this] { readPurchaseInvoiceHeads(); }},
      {purchaseRows, May<PurchInvVc>, [this] { readPurchaseInvoiceRows(); }},
  };
}

bool OlderSections::knows(std::string_view name) { return std::ranges::count(readers(), name, &Reader::name) > 0; }

bool OlderSections::read(std::string_view name, const std::function<bool(bool may)> &isOpen) {
  for (const auto &[known, may, read] : readers())
    if (known == name) {
      // A section that isn't opened is still read to its end, so that its records are not left for
      // the next reader. The result is true here too: it tells that the name is known, not that
      // data was imported.
      if (isOpen(may()))
        read();
      else
        while (importFile.nextRecord()) continue;
      ShowImported(name);
      return true;
    }
  return false;
}

// Purchase invoices are stored before the next section is read: payments, for example, need them.
void OlderSections::beforeSection(std::string_view name) {
  // When "lfaktrader" follows "lfakthuvud", the heads keep waiting. If "okfakt" comes next, they
  // are stored first.
  if (name != purchaseHeads && name != purchaseRows) storePurchaseInvoiceHeads();
}

void OlderSections::finish() {
  storePurchaseInvoiceHeads();
  TellCount(msg::RowsWithoutInvoice, rowsWithoutInvoice_);
}

bool OlderSections::takes(Register number, void *record) {
  // The check has to come before the caller stores the invoice, because afterwards it would exist
  // in any case.
  if (number == PurchInvVc::number && !RecordExists(number, record))
    newPurchaseInvoices_.insert(static_cast<PurchInvVc *>(record)->SerNr);
  // Some old files have simulations (drafts) among their transactions. They are stored in the register of simulations.
  return number == TransactionVc::number && hasLedgerSeries_ && storeAsSimulation(record);
}

// Reads sections that older program versions have written, and that the import cannot read like other records, for
// example because they have only a few fields of each record. Each of these sections has a function that reads it.
#pragma once

#include "database/records/records.h"
#include "exchange/import/incomingrecords.h"
#include "exchange/text/columns.h"
#include "registers/PurchInvVc.h"

#include <functional>
#include <map>
#include <set>

// Reads the sections that only older program versions have written. One object reads a whole file, as some of its
// sections belong together.
class OlderSections {
public:
  explicit OlderSections(IncomingRecords &incoming) : incoming_(incoming) {}

  bool knows(std::string_view name);
  // Reads the section with this name. Returns false if there is no such section. Before, it calls isOpen(): `may` tells
  // whether the user has the right to import the section. If isOpen() returns false, the section is skipped.
  bool read(std::string_view name, const std::function<bool(bool may)> &isOpen);
  void beforeSection(std::string_view name);
  void finish(); // call this at the end of the file

  // Call this before you store a record of any register. Some old files have drafts among the transactions. If the
  // record is such a draft, this stores it in the register of drafts and returns true. Otherwise it returns false, and
  // the caller has to store the record.
  bool takes(Register number, void *record);

private:
  struct Reader {
    std::string_view name;
    bool (*may)(); // whether the user may change this kind of data
    std::function<void()> read;
  };
  std::vector<Reader> readers();
  // ledger.cpp
  void readSeriesOfLedger();
  bool storeAsSimulation(const void *transaction);
  // invoices.cpp
  void readInvoicesToApprove();
  void readPurchaseInvoiceHeads();
  void readPurchaseInvoiceRows();
  void storePurchaseInvoiceHeads();

  IncomingRecords &incoming_;
  bool hasLedgerSeries_ = false;
  // The file has the heads and the rows of invoices in separate sections, linked by the invoice number.
  std::map<std::int32_t, Record<PurchInvVc>> heads_;
  std::vector<Record<PurchInvVc>> headsWithoutNumber_;
  std::set<std::int32_t> newPurchaseInvoices_; // invoices that were stored from this file
  int rowsWithoutInvoice_ = 0;
};

// registers.cpp
void ReadUsers(IncomingRecords &incoming, std::string_view columns);
void ReadItemLines(IncomingRecords &incoming);
void ReadItemPrices(IncomingRecords &incoming);
void ReadSecondPriceList();
// settings.cpp
void ReadCompanyLine();
void ReadStartingNumbers();
void ReadPurchaseNumbers();
void ReadReminderTexts();
// ledger.cpp
void ReadCompanyWithYear(int version);
void ReadNumberSeries();
void ReadOpeningBalances();
// invoices.cpp
void ReadReminderStates();

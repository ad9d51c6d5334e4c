// Reads sections of older versions that the import cannot read like other records: some have only a part of a record,
// others need more than storing. Each section has a function that reads it, from the line with its name to its last
// line.
#pragma once

#include "database/records/records.h"
#include "exchange/import/incomingrecords.h"
#include "exchange/text/columns.h"
#include "registers/PurchInvVc.h"

#include <functional>
#include <map>
#include <set>

// The functions that read these sections, and the data that they share while one file is read.
class OlderSections {
public:
  explicit OlderSections(IncomingRecords &incoming) : incoming_(incoming) {}

  bool knows(std::string_view name);
  // Reads a section. Returns false if its name is not one of these sections. `isOpen` gets whether the user may change
  // this kind of data, and returns whether the section is to be read.
  bool read(std::string_view name, const std::function<bool(bool may)> &isOpen);
  void beforeSection(std::string_view name);
  void finish(); // call it at the end of the file

  // Called for each whole record of any section. Returns true if the record was stored here: then the caller must not
  // store it again.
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
  std::map<std::int32_t, Record<PurchInvVc>> heads_;   // by number, until their rows are read
  std::vector<Record<PurchInvVc>> headsWithoutNumber_; // no row can refer to them
  std::set<std::int32_t> newPurchaseInvoices_;         // invoices that were stored from this file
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

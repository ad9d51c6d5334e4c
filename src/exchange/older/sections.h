// Reads sections of older versions that do not have whole records, or need more than storing them. Each section has a
// reader, which begins on the line with the name and ends on the last line of the section.
#pragma once

#include "database/records/records.h"
#include "exchange/import/incomingrecords.h"
#include "exchange/text/columns.h"
#include "registers/PurchInvVc.h"

#include <functional>
#include <map>
#include <set>

// The readers of these sections, and the data that they share while one file is read.
class OlderSections {
public:
  explicit OlderSections(IncomingRecords &incoming) : incoming_(incoming) {}

  bool knows(std::string_view name);
  // False: the section is none of them. `isOpen` gets whether the user may change this kind of data, and returns
  // whether to read the section.
  bool read(std::string_view name, const std::function<bool(bool may)> &isOpen);
  void beforeSection(std::string_view name);
  void finish(); // call it at the end of the file

  // Called for each whole record of any section. True: the record was stored here, and the caller must not store it
  // again.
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
  std::map<std::int32_t, Record<PurchInvVc>> heads_;   // by number, until their rows have been read
  std::vector<Record<PurchInvVc>> headsWithoutNumber_; // no row can refer to them
  std::set<std::int32_t> newPurchaseInvoices_;         // stored from this file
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

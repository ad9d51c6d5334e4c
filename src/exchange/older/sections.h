// The sections of older versions that hold no whole records, or mean more than to store them. Each has a reader, which
// begins on the line of the name and ends on the last line of the section.
#pragma once

#include "database/records/records.h"
#include "exchange/import/incomingrecords.h"
#include "exchange/text/columns.h"
#include "registers/PurchInvVc.h"

#include <functional>
#include <map>
#include <set>

// What they tell each other within one file.
class OlderSections {
public:
  explicit OlderSections(IncomingRecords &incoming) : incoming_(incoming) {}

  bool knows(std::string_view name);
  // False: it is none of them. `isOpen` is told whether the user may change what it holds, and whether to read it.
  bool read(std::string_view name, const std::function<bool(bool may)> &isOpen);
  void beforeSection(std::string_view name);
  void finish(); // at the end of the file

  // Of a whole record in any section. True: it has been taken care of.
  bool takes(Register number, void *record);

private:
  struct Reader {
    std::string_view name;
    bool (*may)(); // change what it holds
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
  std::map<std::int32_t, Record<PurchInvVc>> heads_; // that wait for their rows
  std::vector<Record<PurchInvVc>> headsWithoutNumber_; // no row can name them
  std::set<std::int32_t> newPurchaseInvoices_;       // of this file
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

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
  // Reads the section `name`. Returns false if no older program version had such a section. Calls `isOpen(true)` if the
  // user has the right to import this data, otherwise `isOpen(false)`. If `isOpen` returns false, the section is
  // skipped.
  bool read(std::string_view name, const std::function<bool(bool may)> &isOpen);
  void beforeSection(std::string_view name);
  void finish(); // call it at the end of the file

  // The import calls this before it stores a record. Returns true if the record is stored already: this class has
  // stored it as a simulation, and not as a transaction.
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
  std::map<std::int32_t, Record<PurchInvVc>> heads_;   // by invoice number; their rows follow in another section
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

// The contents of a SIE file. The whole file is read before anything is stored: its lines may stand in any order, and
// the meaning of a line may depend on later ones.
#pragma once

#include "exchange/ledger/incoming.h"
#include "ledger/records/periods.h"

#include <vector>

struct SieYear {
  DateRange dates; // empty if the file does not have them
  AmountsByAccount opening, closing, results;
  std::map<tLongDate, AmountsByAccount> months; // movements of each month, by its last day

  bool hasClosingFigures() const { return !closing.empty() || !results.empty(); }
};

using SieObjectName = std::pair<std::string, std::string>; // dimension and code; two dimensions may share a code

struct SieVoucher {
  struct Row {
    Str<10> account;
    m4val amount;
    std::string text;
    std::vector<SieObjectName> objects;
  };
  std::string name; // series and number, as on the paper voucher
  std::string text;
  std::int32_t number = -1; // -1: the voucher has no number
  tLongDate date, registered;
  std::vector<Row> rows;
};

struct SieFile {
  struct Account {
    std::string name;
    char kind = 0; // T asset, S debt or equity, I income, K cost; 0: not in the file
    bool isNamed = false;
  };
  struct Object {
    Str<5> dimension;
    Str<20> code;
    std::string name;

    SieObjectName key() const { return {dimension.str(), code.str()}; }
  };

  int type = 1;
  std::string companyName, orgNumber, street, town, phone;
  Str<5> currency; // the currency of all amounts; empty if the file does not name it
  std::map<std::string, Account> accounts;
  std::map<std::string, std::string> dimensions; // the name of each dimension
  std::vector<Object> objects;
  std::map<int, SieYear> years = {{-1, {}}, {0, {}}}; // 0 is the year of the file, -1 the year before
  std::vector<SieVoucher> vouchers;
};

// Reads the SIE file that is being imported. If a line of a voucher cannot be read, the whole voucher is left out.
SieFile ReadSieFile(IncomingLedger &ledger);

// A payment file as the bank reads it. This follows the banks' own descriptions of their records, and shares nothing with
// the code that writes them: a column that stands in the wrong place there cannot be read right here.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

enum class BankFile { bankgiro, postgiro, abroadA, abroadB, telepay, lm, lm02, mail, mku, tagged, ttkm };

struct BankOrder {
  std::string from, to; // accounts, without what people write between their digits and without leading zeros
  std::string day = {}; // YYMMDD; none: at once
  std::string about;    // by which the payee knows it
  std::int64_t cents;   // below zero: a credit note, of which the payee gets nothing
  std::string currency = {};
};

struct BankReading {
  std::vector<BankOrder> orders;
  std::vector<std::string> faults; // for which the bank would send the file back
};

// Of several files of an outbox, one after the other.
BankReading ReadAsBank(BankFile kind, std::string_view file);

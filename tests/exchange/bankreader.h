// Reads a payment file as the bank does. The code follows the banks' own descriptions of their records, and shares
// nothing with the code that writes the files. So a column in the wrong place is found.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

enum class BankFile { bankgiro, postgiro, abroadA, abroadB, telepay, lm, lm02, mail, mku, tagged, ttkm };

struct BankOrder {
  std::string from, to; // account numbers, without separators and leading zeros
  std::string day = {}; // YYMMDD; empty: to be paid at once
  std::string about;    // the reference or text for the payee
  std::int64_t cents;   // negative for a credit note, which is only set off
  std::string currency = {};
};

struct BankReading {
  std::vector<BankOrder> orders;
  std::vector<std::string> faults; // errors for which the bank would refuse the file
};

// `file` may be several files of an outbox, one after the other.
BankReading ReadAsBank(BankFile kind, std::string_view file);

// What the journals of receipts and of payments share: how a payment ends, and the sums by payment mode at the end.
#pragma once

#include "blocks/PayModesBlock.h"
#include "output/report.h"

#include <map>

// Their places are the same in all three.
namespace paymentJournal {
constexpr int text = 200, date = 384, amount = 1;
}

struct PaymentSums {
  std::string_view currency;
  m4val rate, rows, fee;
  int atBankLabel; // a text of the language
  m4val atBank;    // in home currency
};
void PrintPaymentSums(Report &report, const PaymentSums &sums);

class SumsByPaymentMode {
public:
  void add(const PayModesBlock *mode, const m4val &amount) { sums_[mode] += amount; } // null: one that is not known
  m4val print(Report &report) const;                                                  // the answer is their total

private:
  std::map<const PayModesBlock *, m4val> sums_; // in the order of the settings
};

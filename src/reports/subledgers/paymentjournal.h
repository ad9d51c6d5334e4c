// Shared by the journals of receipts and of payments: the sums below each payment, and the sums by payment mode at the
// end.
#pragma once

#include "blocks/PayModesBlock.h"
#include "output/report.h"

#include <map>

// Positions of the columns in the journals of receipts and payments. The page is 480 units wide, and 1 stands for its
// right edge.
namespace paymentJournal {
constexpr int text = 200, date = 384, amount = 1;
}

struct PaymentSums {
  std::string_view currency;
  m4val rate, rows, fee;
  int atBankLabel; // ID of the translated text in front of `atBank`
  m4val atBank;    // in home currency
};
void PrintPaymentSums(Report &report, const PaymentSums &sums);

class SumsByPaymentMode {
public:
  void add(const PayModesBlock *mode, const m4val &amount) { sums_[mode] += amount; } // null for an unknown mode
  m4val print(Report &report) const;                                                  // returns the total

private:
  std::map<const PayModesBlock *, m4val> sums_; // the key is the payment mode
};

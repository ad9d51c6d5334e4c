// Receipts: what customers have paid.
#include "blocks/PayModesBlock.h"
#include "ledger/kept.h"
#include "ledger/newrecords.h"
#include "modules/sales/tables.h"
#include "registers/ReceiptVc.h"

namespace {

void BeginWithoutHistory(ReceiptVc &receipt) {
  receipt.RecDate = receipt.TransDate = Today();
  receipt.OKFlag = receipt.HistDone = receipt.RecStatus = 0;
  TakeNumberAway(receipt);
}

void BeginReceipt(ReceiptVc &receipt) {
  BlankAmounts(receipt);
  if (const auto modes = SettingsRows<PayModesBlock>(); !modes.empty()) {
    receipt.PayMode = modes[0].PMCode;
    receipt.Comment = modes[0].PMText;
  }
  BeginWithoutHistory(receipt);
}

void KeepReceipt(const ReceiptVc &stored, ReceiptVc &receipt) {
  Keep(stored, receipt, &ReceiptVc::HistDone);
  KeepSet(stored, receipt, &ReceiptVc::OKFlag);
}

} // namespace

std::span<const RegisterRules> ReceiptRules() {
  static const RegisterRules rules[] = {
      Rules<ReceiptVc>{.keep = KeepReceipt, .defaults = BeginReceipt, .resetDuplicate = BeginWithoutHistory},
  };
  return rules;
}

#include "modules/purchase/receivedgoods.h"

#include "blocks/SalesAccBlock.h"
#include "ledger/books/entries.h"
#include "ledger/books/references.h"
#include "ledger/money/amounts.h"
#include "ledger/money/settlement.h"
#include "ledger/stock/goods.h"
#include "modules/purchase/payables.h"
#include "registers/GoodsInVc.h"

namespace {

const Str<10> &Account() { return Settings<SalesAccBlock>().GoodsInAcc; }

// What a document has put on the account, below zero what it has taken.
m4val PostedBy(std::int16_t source, std::int32_t number) {
  m4val sum;
  const auto transaction = Find<TransactionVc>(source, number);
  for (const AccountEntry &entry : EntriesOf(*transaction))
    if (entry.account == Account().view()) sum -= entry.net();
  return sum;
}

// What waits for an invoice. Its price is known up to a rounding: one piece of many has five decimals, and the supplier rounds
// what all of them cost.
struct Waiting : PaidOnAccount {
  m4val rounding;

  // In the currency of the supplier. Only what is kept in stock was posted.
  void addPrices(const GoodsInVc &receipt) {
    m4val sum;
    for (const GoodsInVc::Row &row : RowsOf(receipt)) {
      if (!IsKeptInStock(row.ItemCode)) continue;
      sum += row.Qty * CalcCostPrice({.item = row.ItemCode, .price = row.Price, .inclVat = receipt.InclVAT != 0});
      rounding += M4ValAbs(row.Qty) / 100'000 + M4ValDiv100(1);
    }
    amount += M4ValRound(sum, 2);
  }
};

// What the rows of an invoice take; a credit note gives it back.
m4val TakenBy(const PurchInvVc &invoice) {
  m4val sum;
  for (const PurchInvVc::Row &row : RowsOf(invoice))
    if (Counts(row) && row.Account == Account()) sum += row.Sum;
  return Signed(sum, invoice);
}

// A credit note is about the order of the invoice that it credits.
std::int32_t OrderOf(const PurchInvVc &invoice) {
  const auto credited = CreditedInvoice(invoice);
  return credited ? credited->PONr : invoice.PONr;
}

// What is there from the order, without that invoice.
Waiting WaitingFor(const PurchInvVc &invoice, std::int32_t order) {
  Waiting waiting;
  for (const auto &receipt : Walk(GoodsInVc::By::PONr, order)) {
    if (receipt->CurncyCode != invoice.CurncyCode || !Exists<TransactionVc>(SourceType::goodsReceipt, receipt->SerNr))
      continue;
    waiting.addPrices(*receipt);
    waiting.home += PostedBy(SourceType::goodsReceipt, receipt->SerNr);
  }
  if (waiting.amount.isZero()) return waiting;
  for (const auto &other : Walk(PurchInvVc::By::VECode, invoice.VECode)) {
    if (other->SerNr == invoice.SerNr || OrderOf(*other) != order ||
        !Exists<TransactionVc>(SourceType::purchaseInvoice, other->SerNr))
      continue;
    waiting.amount -= TakenBy(*other);
    for (const std::int16_t source : {SourceType::purchaseInvoice, SourceType::preliminaryPurchaseInvoice})
      waiting.home += PostedBy(source, other->SerNr);
  }
  return waiting;
}

} // namespace

m4val DifferenceOnGoods(const PurchInvVc &invoice) {
  const std::int32_t order = invoice.CurncyCode.empty() ? -1 : OrderOf(invoice);
  const m4val taken = order > 0 ? TakenBy(invoice) : 0;
  if (taken.isZero()) return 0;
  Waiting waiting = WaitingFor(invoice, order);
  if (waiting.amount.isZero() || waiting.amount.isNegative() != taken.isNegative()) return 0;
  if (M4ValAbs(waiting.amount - taken) <= waiting.rounding) waiting.amount = taken;
  m4val posted;
  for (const PurchInvVc::Row &row : RowsOf(invoice))
    if (Counts(row) && row.Account == Account()) posted += MultiplyByRate(row.Sum, invoice.ExchRate);
  return posted + Signed(waiting.add(-taken, invoice.ExchRate), invoice);
}

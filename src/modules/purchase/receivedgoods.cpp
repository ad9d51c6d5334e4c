#include "modules/purchase/receivedgoods.h"

#include "blocks/SalesAccBlock.h"
#include "ledger/books/entries.h"
#include "ledger/books/inbooks.h"
#include "ledger/books/references.h"
#include "ledger/money/amounts.h"
#include "ledger/money/settlement.h"
#include "ledger/stock/goods.h"
#include "modules/purchase/payables.h"
#include "registers/GoodsInVc.h"

#include <optional>

namespace {

const Str<10> &Account() { return Settings<SalesAccBlock>().GoodsInAcc; }

// What a document has put on the account, below zero what it has taken. Nothing when that was cleared away.
std::optional<m4val> PostedBy(std::int16_t source, std::int32_t number) {
  const auto transaction = Find<TransactionVc>(source, number);
  if (!transaction) return {};
  m4val sum;
  for (const AccountEntry &entry : EntriesOf(*transaction))
    if (entry.account == Account().view()) sum -= entry.net();
  return sum;
}
std::optional<m4val> PostedBy(const PurchInvVc &invoice) {
  const auto preliminary =
      invoice.PrelFlag ? PostedBy(SourceType::preliminaryPurchaseInvoice, invoice.SerNr) : std::optional(m4val());
  const auto final = PostedBy(SourceType::purchaseInvoice, invoice.SerNr);
  return preliminary && final ? std::optional(*preliminary + *final) : std::nullopt;
}

void Enter(PaidOnAccount &left, const m4val &amount, const std::optional<m4val> &posted, const m4val &rate) {
  if (posted)
    left.amount += amount, left.home += *posted;
  else
    left.add(amount, rate);
}

// What waits for an invoice; below zero, invoices that wait for their goods. Prices of goods are known up to a rounding: that
// of one piece of many has five decimals, and the supplier rounds what all of them cost.
struct Waiting : PaidOnAccount {
  m4val rounding;

  // In the currency of the supplier. Only what is kept in stock was posted.
  m4val pricesOf(const GoodsInVc &receipt) {
    m4val sum;
    for (const GoodsInVc::Row &row : RowsOf(receipt)) {
      if (!IsKeptInStock(row.ItemCode)) continue;
      sum += row.Qty * CalcCostPrice({.item = row.ItemCode, .price = row.Price, .inclVat = receipt.InclVAT != 0});
      rounding += M4ValAbs(row.Qty) / 100'000 + M4ValDiv100(1);
    }
    return M4ValRound(sum, 2);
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

// A document that is being posted, and what it gives the account at its own rate; below zero it takes.
struct Change {
  std::int16_t source;
  std::int32_t number, order;
  Str<20> supplier;
  Str<5> currency;
  m4val amount, rate, home;
  std::int32_t credited = -1; // the invoice that it credits
  m4val rounding = {};        // up to which the amount is known
};

// What the others have left there.
struct Left {
  Waiting ofOrder;
  PaidOnAccount ofCredited; // what the credited invoice has taken, and no credit note has given back
};

Left LeftBeside(const Change &change) {
  Left left;
  const auto isThere = [&](const auto &document, std::int16_t source) {
    return (source != change.source || document.SerNr != change.number) && IsInBooks(document, source);
  };
  for (const auto &receipt : Walk(GoodsInVc::By::PONr, change.order))
    if (receipt->CurncyCode == change.currency && isThere(*receipt, SourceType::goodsReceipt))
      Enter(left.ofOrder, left.ofOrder.pricesOf(*receipt), PostedBy(SourceType::goodsReceipt, receipt->SerNr),
            receipt->ExchRate);
  for (const auto &invoice : Walk(PurchInvVc::By::VECode, change.supplier)) {
    if (OrderOf(*invoice) != change.order || !isThere(*invoice, SourceType::purchaseInvoice)) continue;
    const m4val given = -TakenBy(*invoice);
    const auto posted = PostedBy(*invoice);
    Enter(left.ofOrder, given, posted, invoice->ExchRate);
    if (change.credited > 0 && (invoice->SerNr == change.credited || invoice->CredInv == change.credited))
      Enter(left.ofCredited, given, posted, invoice->ExchRate);
  }
  return left;
}

// By how much it gives too much: what it settles there leaves as it came.
m4val ExcessOf(const Change &change) {
  if (change.order <= 0 || change.currency.empty() || change.amount.isZero()) return 0;
  const auto isSettledBy = [&](const PaidOnAccount &left) {
    return !left.amount.isZero() && left.amount.isNegative() != change.amount.isNegative();
  };
  auto [ofOrder, ofCredited] = LeftBeside(change);
  if (!isSettledBy(ofOrder))
    return isSettledBy(ofCredited) ? change.home - ofCredited.add(change.amount, change.rate) : 0;
  if (M4ValAbs(ofOrder.amount + change.amount) <= ofOrder.rounding + change.rounding) ofOrder.amount = -change.amount;
  return change.home - ofOrder.add(change.amount, change.rate);
}

} // namespace

m4val DifferenceOnGoods(const PurchInvVc &invoice) {
  m4val posted;
  for (const PurchInvVc::Row &row : RowsOf(invoice))
    if (Counts(row) && row.Account == Account()) posted += MultiplyByRate(row.Sum, invoice.ExchRate);
  return -Signed(ExcessOf({.source = SourceType::purchaseInvoice,
                           .number = invoice.SerNr,
                           .order = OrderOf(invoice),
                           .supplier = invoice.VECode,
                           .currency = invoice.CurncyCode,
                           .amount = -TakenBy(invoice),
                           .rate = invoice.ExchRate,
                           .home = -Signed(posted, invoice),
                           .credited = NamesCreditedInvoice(invoice) ? invoice.CredInv : -1}),
                 invoice);
}

m4val DifferenceOnGoods(const GoodsInVc &receipt, const m4val &posted) {
  Waiting given;
  given.amount = given.pricesOf(receipt);
  return ExcessOf({.source = SourceType::goodsReceipt,
                   .number = receipt.SerNr,
                   .order = receipt.PONr,
                   .supplier = receipt.VECode,
                   .currency = receipt.CurncyCode,
                   .amount = given.amount,
                   .rate = receipt.ExchRate,
                   .home = posted,
                   .rounding = given.rounding});
}

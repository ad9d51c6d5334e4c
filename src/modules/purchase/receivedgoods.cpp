#include "modules/purchase/receivedgoods.h"

#include "blocks/SalesAccBlock.h"
#include "ledger/books/entries.h"
#include "ledger/books/inbooks.h"
#include "ledger/books/references.h"
#include "ledger/money/amounts.h"
#include "ledger/money/settlement.h"
#include "ledger/stock/goods.h"
#include "modules/purchase/payables.h"
#include "modules/stock/goodsreceipts.h"

#include <optional>

namespace {

const Str<10> &Account() { return Settings<SalesAccBlock>().GoodsInAcc; }

// What a document has credited to GoodsInAcc, below 0 if it has debited the account. Empty if its ledger transaction
// was deleted with its year.
std::optional<m4val> PostedBy(std::int16_t source, std::int32_t number) {
  const auto transaction = Find<TransactionVc>(source, number);
  if (!transaction) return {};
  m4val sum;
  for (const AccountEntry &entry : EntriesOf(*transaction))
    if (entry.account == Account().view()) sum -= entry.net();
  return sum;
}
std::optional<m4val> PostedBy(const PurchInvVc &invoice) {
  const std::int16_t source = SourceType::preliminaryPurchaseInvoice;
  const auto preliminary = PostedBy(source, invoice.SerNr),
             final = PostedBy(SourceType::purchaseInvoice, invoice.SerNr);
  const bool lacksOne = invoice.PrelFlag && !preliminary && IsPosted(source, invoice.TransDate);
  return final && !lacksOne ? std::optional(*final + preliminary.value_or(0)) : std::nullopt;
}

// `left` is the balance of the account for goods that were received but not invoiced yet. Adds a goods receipt or an
// invoice (`given`) to it.
void Enter(PaidOnAccount &left, const PaidOnAccount &given, const std::optional<m4val> &posted) {
  // `posted` is the exact amount in home currency. If the ledger transaction was deleted, it is empty, and the amount
  // is worked out.
  if (posted)
    left.amount += given.amount, left.home += *posted;
  else if (!given.amount.isZero())
    left.add(given.amount, given.home * 100 / given.amount); // the second argument is the exchange rate
}

// The balance of GoodsInAcc: above 0 for goods that wait for their invoice, below 0 for invoices that wait for their
// goods.
struct Waiting : PaidOnAccount {
  // How much a goods receipt and its invoice may differ: one rounds the price of a unit, the other that of all units.
  m4val rounding;
};

// What a document credits to GoodsInAcc. Below 0 if it debits the account.
Waiting GivenBy(const GoodsInVc &receipt, const m4val &home) {
  Waiting given;
  for (const GoodsInVc::Row &row : RowsOf(receipt)) {
    if (!IsKeptInStock(row.ItemCode)) continue;
    given.amount +=
        row.Qty * CalcCostPrice({.item = row.ItemCode, .price = row.Price, .inclVat = receipt.InclVAT != 0});
    given.rounding += M4ValAbs(row.Qty) / 100'000 + M4ValDiv100(1);
  }
  given.amount = M4ValRound(given.amount, 2), given.home = home;
  return given;
}
PaidOnAccount GivenBy(const PurchInvVc &invoice) {
  m4val amount, home;
  for (const PurchInvVc::Row &row : RowsOf(invoice))
    if (Counts(row) && row.Account == Account()) amount += row.Sum, home += MultiplyByRate(row.Sum, invoice.ExchRate);
  return {-Signed(amount, invoice), -Signed(home, invoice)};
}

// The purchase order of an invoice. A credit note has that of the invoice that it credits.
std::int32_t OrderOf(const PurchInvVc &invoice) {
  const auto credited = CreditedInvoice(invoice);
  return credited ? credited->PONr : invoice.PONr;
}

// A document that is being posted.
struct Change {
  std::int16_t source;
  std::int32_t number, order;
  Str<20> supplier;
  Str<5> currency;
  m4val rate;
  Waiting given;
  std::int32_t credited = -1; // for a credit note: the invoice that it credits
};

// Goods for 100 were received, and 80 of them were invoiced. So 20 are left to invoice: this is `ofOrder`. If a credit
// note for that invoice comes now, `ofCredited` is -80, the amount that it can credit.
struct Left {
  Waiting ofOrder;
  PaidOnAccount ofCredited;
};

Left LeftBeside(const Change &change) {
  Left left;
  const auto isThere = [&](const auto &document, std::int16_t source) {
    return (source != change.source || document.SerNr != change.number) && IsInBooks(document, source);
  };
  for (const auto &receipt : Walk(GoodsInVc::By::PONr, change.order)) {
    if (receipt->CurncyCode != change.currency || !isThere(*receipt, SourceType::goodsReceipt)) continue;
    const auto posted = PostedBy(SourceType::goodsReceipt, receipt->SerNr);
    const Waiting given = GivenBy(*receipt, posted ? *posted : OwedForGoods(*receipt));
    Enter(left.ofOrder, given, posted);
    left.ofOrder.rounding += given.rounding;
  }
  for (const auto &invoice : Walk(PurchInvVc::By::VECode, change.supplier)) {
    if (OrderOf(*invoice) != change.order || !isThere(*invoice, SourceType::purchaseInvoice)) continue;
    const PaidOnAccount given = GivenBy(*invoice);
    const auto posted = PostedBy(*invoice);
    Enter(left.ofOrder, given, posted);
    if (change.credited > 0 && (invoice->SerNr == change.credited || invoice->CredInv == change.credited))
      Enter(left.ofCredited, given, posted);
  }
  return left;
}

// A goods receipt and its invoice must cancel each other out on GoodsInAcc. Returns the difference in home currency
// that the later document would leave there, as the exchange rate has changed since the earlier one.
m4val ExcessOf(const Change &change) {
  const Waiting &given = change.given;
  if (change.order <= 0 || change.currency.empty() || given.amount.isZero()) return 0;
  const auto isSettledBy = [&](const PaidOnAccount &left) {
    return !left.amount.isZero() && left.amount.isNegative() != given.amount.isNegative();
  };
  auto [ofOrder, ofCredited] = LeftBeside(change);
  if (!isSettledBy(ofOrder))
    return isSettledBy(ofCredited) ? given.home - ofCredited.add(given.amount, change.rate) : 0;
  if (M4ValAbs(ofOrder.amount + given.amount) <= ofOrder.rounding + given.rounding) ofOrder.amount = -given.amount;
  return given.home - ofOrder.add(given.amount, change.rate);
}

} // namespace

m4val DifferenceOnGoods(const PurchInvVc &invoice) {
  return -Signed(ExcessOf({.source = SourceType::purchaseInvoice,
                           .number = invoice.SerNr,
                           .order = OrderOf(invoice),
                           .supplier = invoice.VECode,
                           .currency = invoice.CurncyCode,
                           .rate = invoice.ExchRate,
                           .given = {GivenBy(invoice)},
                           .credited = NamesCreditedInvoice(invoice) ? invoice.CredInv : -1}),
                 invoice);
}

m4val DifferenceOnGoods(const GoodsInVc &receipt, const m4val &posted) {
  return ExcessOf({.source = SourceType::goodsReceipt,
                   .number = receipt.SerNr,
                   .order = receipt.PONr,
                   .supplier = receipt.VECode,
                   .currency = receipt.CurncyCode,
                   .rate = receipt.ExchRate,
                   .given = GivenBy(receipt, posted)});
}

#include "ledger/stock/standardcost.h"

#include "blocks/CostModelBlock.h"
#include "blocks/SalesAccBlock.h"
#include "core/services.h"
#include "ledger/books/ledgerrows.h"
#include "ledger/books/posting.h"
#include "ledger/books/transactions.h"
#include "ledger/records/periods.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/stockaccounts.h"
#include "ledger/stock/stockcost.h"
#include "messages/Common.h"

namespace {

// The changes in the value of the stock, by account and then by objects (such as cost centres).
using Changes = std::map<std::string, std::map<std::string, m4val>>;

m4val &ChangeOf(Changes &changes, std::string_view item, std::string_view location) {
  return changes[StockAccountOf(item, location).str()][ObjectsOnStock(item).str()];
}

// Posts the changes in a ledger transaction. Does nothing if goods receipts are not posted: then no goods are on the
// stock accounts.
void Post(const Changes &changes, const tLongDate &day, std::string_view text) {
  if (!IsPosted(SourceType::goodsReceipt, day)) return;
  Record<TransactionVc> transaction;
  transaction->Number = -1;
  transaction->TransDate = day;
  transaction->RegDate = Today();
  transaction->TransText = text;
  const Str<10> &differences = Settings<SalesAccBlock>().StockDiffAcc;
  for (const auto &[account, byObjects] : changes)
    for (const auto &[objects, value] : byObjects) {
      const m4val amount = M4ValRound(value, 2);
      AddAmount(*transaction, account, amount, {.objects = objects, .text = Find<AccountVc>(account)->Comment});
      AddAmount(*transaction, differences, -amount, {.about = objects, .text = Find<AccountVc>(differences)->Comment});
    }
  if (transaction.rows().empty()) return;
  const bool isLocked = IsDateLocked(day, TransactionVc::number);
  if (const int refused = isLocked ? msg::DateLocked : StoreLedgerTransaction(transaction)) ShowLangMessage(refused);
}

} // namespace

bool CountsAtCostPrice() {
  return Settings<CostModelBlock>().CostModel == FixedCostPrice && !Settings<SalesAccBlock>().StockDiffAcc.empty();
}

void FollowCostPrice(const ItemVc &item, const m4val &before, const tLongDate &day) {
  if (!CountsAtCostPrice() || item.CostPrice == before) return;
  Changes changes;
  for (auto &status : Walk<ItemStatusVc>(item.Code))
    ChangeOf(changes, item.Code, status->Location) += status->InStock * (item.CostPrice - before);
  Post(changes, day, item.Code.str() + " " + item.Name.str());
}

void PostCostDifference(const ProdVc &production) {
  if (!CountsAtCostPrice()) return;
  Changes changes;
  for (const GoodsMove &move : MovesOf(production))
    if (IsKeptInStock(move.item))
      ChangeOf(changes, move.item, move.location) += move.quantity * Find<ItemVc>(move.item)->CostPrice;
  Post(changes, production.TransDate, production.RecipeName);
}

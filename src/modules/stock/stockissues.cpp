/*
 * Checks stock issues, values their goods and turns an approved issue into a ledger transaction.
 * ValidateStockIssue() runs the checks one after the other, sets the unit costs and prepares the
 * posting that PostingOf() builds from the rows. PostApproved() stores this prepared posting when
 * the record is inserted or updated, so it relies on the validation before it. Drafts go through
 * the checks too, but the stock and the required objects are only tested on approval.
 */
#include "modules/stock/stockissues.h"

#include "ledger/books/ledgerchecks.h"
#include "ledger/books/objects.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "ledger/stock/recipes.h"
#include "ledger/stock/stockaccounts.h"
#include "ledger/stock/stockcost.h"
#include "messages/Ledger.h"
#include "messages/Stock.h"
#include "modules/stock/door.h"
#include "modules/stock/goodscheck.h"

#include <algorithm>

namespace {

using Row = StockOutVc::Row;

void BeginStockIssue(StockOutVc &issue) {
  issue.TransDate = Today();
  TakeNumberAway(issue);
}

// If the item is made of components, the row gets its recipe, so that the components leave the stock.
void ItemTyped(StockOutVc &issue, const StockOutVc &, FieldRef field) {
  Row &row = RowsOf(issue)[field.row];
  const auto item = Find<ItemVc>(row.ItemCode);
  row.Spec = item->Name;
  row.Recipe = RecipeOfSale(*item);
}

// ---- the check ------------------------------------------------------------------------------------------------------

int CheckItems(const StockOutVc &issue) {
  const auto rows = RowsOf(issue);
  // A row without an item code passes. The index of the row goes into the error, so that it points
  // to the right cell.
  for (int place = 0; place < std::ssize(rows); place++)
    if (!rows[place].ItemCode.empty() && !Exists<ItemVc>(rows[place].ItemCode))
      return SetCellError<StockOutVc>(msg::ItemMissing, place, &Row::ItemCode);
  return 0;
}

// Refuses control accounts, first in the issue itself, then in its rows. The first row that has
// one gets the error.
int CheckAccounts(const StockOutVc &issue) {
  if (IsControlAccount(issue.Account)) return SetFieldError(msg::ControlAccount, &StockOutVc::Account);
  const auto rows = RowsOf(issue);
  const auto closed = std::ranges::find_if(rows, IsControlAccount, &Row::Account);
  if (closed == rows.end()) return 0;
  return SetCellError<StockOutVc>(msg::ControlAccount, static_cast<int>(closed - rows.begin()), &Row::Account);
}

// The account of the row wins over that of the issue. The result refers to a field of one of them,
// so it must not outlive the issue or the row.
const Str<10> &AccountOf(const StockOutVc &issue, const Row &row) {
  return row.Account.empty() ? issue.Account : row.Account;
}

// Objects (cost centres, projects) that the user has typed in the issue take precedence over those of the item: the
// goods may be used by another department.
ObjectList ObjectsOf(const StockOutVc &issue, const Row &row) {
  return CombineObjects({row.Objects, issue.Objects, Find<ItemVc>(row.ItemCode)->Objects});
}

// The object lists must be valid even in a draft. Whether the account's required objects are there
// is only tested on approval and for rows with an item. That test uses the combined list, so an
// object of the issue or the item is enough.
int CheckObjects(const StockOutVc &issue) {
  if (!CheckObjectList({}, issue.Objects)) return SetFieldError(0, &StockOutVc::Objects);
  const auto rows = RowsOf(issue);
  for (int place = 0; place < std::ssize(rows); place++) {
    const Row &row = rows[place];
    const Str<10> &account = AccountOf(issue, row);
    const bool needsSome = issue.OKFlag && !row.ItemCode.empty() && DemandsObjects(account);
    if (!CheckObjectList({}, row.Objects) || (needsSome && !HasRequiredObjects(account, ObjectsOf(issue, row))))
      return SetCellError<StockOutVc>(0, place, &Row::Objects);
  }
  return 0;
}

// Checks whether the goods are in stock, and their serial numbers.
int CheckGoods(const StockOutVc &issue) {
  // CheckStock() must see the whole list, so it runs before the returned goods without a serial
  // number are removed. Returned goods that do have a serial number stay in the list and are
  // checked.
  auto moves = MovesOf(issue);
  if (const int error = issue.OKFlag ? CheckStock<StockOutVc>(moves, &Row::Qty) : 0) return error;
  // Goods that were found in a stock count come back into the stock (quantity above 0). They need no serial number.
  std::erase_if(moves, [](const GoodsMove &move) { return move.quantity > 0 && move.serialNumber.empty(); });
  return CheckSerialNumbers<StockOutVc>(moves);
}

// An issue that is already stored as approved is accepted at once: its costs are not set again and
// no second posting is prepared. Otherwise the first error ends the check.
int ValidateStockIssue(StockOutVc &issue, const StockOutVc *stored, Occasion occasion) {
  if (stored && stored->OKFlag) return 0;
  if (const int error = CheckNumberAndDate(issue, stored)) return error;
  if (const int error = occasion == Occasion::store ? CheckLocation(issue) : 0) return error;
  if (const int error = occasion == Occasion::store ? CheckLocationsOfRows(issue) : 0) return error;
  if (const int error = occasion == Occasion::store ? CheckItems(issue) : 0) return error;
  if (const int error = occasion == Occasion::store ? CheckAccounts(issue) : 0) return error;
  if (const int error = occasion == Occasion::store ? CheckObjects(issue) : 0) return error;
  if (const int error = occasion == Occasion::store ? CheckGoods(issue) : 0) return error;
  if (!issue.OKFlag) return 0;
  // PostingOf() reads UnitCost from the rows, so the costs must be set before it is called. On
  // other occasions than storing, it uses the costs that the rows have.
  if (occasion == Occasion::store) SetUnitCosts(issue);
  return PreparePosting<StockOutVc>(PostingOf(issue));
}

// Only stores the ledger transaction. The goods are taken out of the stock by ledger/stock/quantityrules.cpp.
void PostApproved(StockOutVc &issue) { StorePreparedPosting(SourceType::stockIssue, issue.SerNr); }

} // namespace

Posting PostingOf(const StockOutVc &issue) {
  Posting posting(SourceType::stockIssue, issue.SerNr, issue.TransDate, issue.Comment);
  // Rounds once for each row, for example 3 * 1.234 = 3.702 to 3.70. Debit and credit both start
  // from this amount; rounding them separately could leave a difference between them.
  const auto costOf = [](const Row &row) { return M4ValRound(row.Qty * row.UnitCost, 2); };
  for (const Row &row : RowsOf(issue))
    posting.debit(AccountOf(issue, row), costOf(row), {.objects = ObjectsOf(issue, row), .ownRow = true});
  // The credit is made for the goods that really move, so a row with a recipe credits the stock
  // accounts of its components. The row number leads back to the cost of the whole row.
  for (const GoodsCost &part : CostsOfGoods(MovesOf(issue), [&](int row) { return costOf(RowsOf(issue)[row]); }))
    posting.credit(StockAccountOf(part.item, part.location), part.cost, {.objects = ObjectsOnStock(part.item)});
  return posting;
}

// The table is static because the returned span only points to it.
std::span<const RegisterRules> StockIssueRules() {
  static const RegisterRules rules[] = {
      Rules<StockOutVc>{
          .validate = ValidateStockIssue,
          .beforeInsert = PostApproved,
          .approvals = {{&StockOutVc::OKFlag}},
          .beforeUpdate = [](StockOutVc &issue, const StockOutVc &, Recid) { PostApproved(issue); },
          .mayDelete = MayDeleteUnapproved,
          .defaults = BeginStockIssue,
          .resetDuplicate = CopyUnapproved,
          .typed = ItemTyped,
          .typedFields = {&Row::ItemCode},
          .completeImport = CompleteUnitCosts,
      },
  };
  return rules;
}

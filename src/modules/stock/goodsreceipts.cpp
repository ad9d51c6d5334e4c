#include "modules/stock/goodsreceipts.h"

#include "blocks/SalesAccBlock.h"
#include "blocks/StockBlock.h"
#include "core/namelist.h"
#include "ledger/books/objects.h"
#include "ledger/money/amounts.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/totals.h"
#include "ledger/records/approving.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/stockvalue.h"
#include "messages/Common.h"
#include "messages/Purchases.h"
#include "messages/Stock.h"
#include "modules/stock/door.h"
#include "modules/stock/stockaccounts.h"
#include "registers/GoodsInVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"
#include "registers/LocationVc.h"
#include "registers/POVc.h"
#include "texts/PurchaseOrders.h"
#include "values/Country.h"
#include "values/ItemKind.h"
#include "values/SerialMode.h"

#include <algorithm>

namespace {

using Row = GoodsInVc::Row;

void BeginGoodsReceipt(GoodsInVc &receipt) {
  BlankAmounts(receipt);
  receipt.RegDate = receipt.TransDate = Today();
  receipt.PONr = -1;
  TakeNumberAway(receipt);
}

void CopyGoodsReceipt(GoodsInVc &receipt) {
  receipt.OKFlag = 0;
  receipt.PONr = -1;
  TakeNumberAway(receipt);
  for (Row &row : RowsOf(receipt)) row.PORow = -1;
}

// At its location, or anywhere else: goods that were moved are still there.
bool HasGoodsInStock(const GoodsInVc &receipt, const Row &row) {
  const auto isOwn = [&](const StockValue::Layer &layer) {
    return layer.lot.source == GoodsInVc::number && layer.lot.number == receipt.SerNr;
  };
  const auto isIn = [&](const Str<10> &location) {
    const m4val quantity = GetStockLevel(row.ItemCode, location).InStock;
    return std::ranges::any_of(FifoCostOfQuantity(row.ItemCode, quantity, {.location = location}).layers, isOwn);
  };
  return isIn({}) || (CostsPerLocation() && isIn(StockLocation(receipt.Location)));
}

// What lies in stock has its cost from the receipt that brought it.
bool MayDeleteGoodsReceipt(const GoodsInVc &receipt, bool show) {
  const auto isInStock = [&](const Row &row) { return HasGoodsInStock(receipt, row); };
  const bool isNeeded =
      receipt.OKFlag && (!MayDeleteByDate(receipt.TransDate) || std::ranges::any_of(RowsOf(receipt), isInStock));
  return MayDeleteUnless(isNeeded, show, msg::ApprovedOrOfOrder);
}

// ---- the check --------------------------------------------------------------------------------------------------------

int CheckLocation(const GoodsInVc &receipt) {
  if (receipt.Location.empty())
    return Settings<StockBlock>().LocationRequired ? SetFieldError(msg::EnterValue, &GoodsInVc::Location) : 0;
  if (Exists<LocationVc>(receipt.Location)) return 0;
  return SetFieldError(msg::UnknownCode, &GoodsInVc::Location, receipt.Location);
}

int CheckSerialNumber(const GoodsInVc &receipt, int place, const ItemVc &item) {
  const Row &row = RowsOf(receipt)[place];
  const auto isSameUnit = [&](const Row &other) {
    return other.ItemCode == row.ItemCode && other.SerialNr == row.SerialNr;
  };
  const int fault = FaultOfSerialNumber(item, row.SerialNr, receipt.Location, -row.Qty);
  if (fault == msg::SerialNumberQuantity) return SetCellError<GoodsInVc>(fault, place, &Row::Qty);
  if (fault) return SetCellError<GoodsInVc>(fault, place, &Row::SerialNr);
  if (item.SerialMode == SerialMode::oneForEachUnit && std::ranges::any_of(RowsOf(receipt).first(place), isSameUnit))
    return SetCellError<GoodsInVc>(msg::SerialNumberTaken, place, &Row::SerialNr);
  return 0;
}

int CheckRow(const GoodsInVc &receipt, int place, Occasion occasion) {
  const Row &row = RowsOf(receipt)[place];
  const auto refuseItem = [&](int message, std::string_view text = {}) {
    return SetCellError<GoodsInVc>(message, place, &Row::ItemCode, text);
  };
  if (row.ItemCode.empty()) return refuseItem(msg::EnterItem);
  const auto item = Find<ItemVc>(row.ItemCode);
  if (!item) return refuseItem(msg::UnknownCode, row.ItemCode);
  const bool isStocked = item->ItemType == ItemKind::stocked;
  if (!isStocked && (GetCountryCode() == Country::estonia || GetCountryCode() == Country::poland))
    return refuseItem(msg::StockedItemsOnly);
  if (row.Qty.isBlank()) return SetCellError<GoodsInVc>(msg::EnterValue, place, &Row::Qty);
  if (item->ItemType == ItemKind::madeOfComponents) return refuseItem(msg::ItemTypeNotAllowed);
  return occasion == Occasion::store && isStocked ? CheckSerialNumber(receipt, place, *item) : 0;
}

int ValidateGoodsReceipt(GoodsInVc &receipt, const GoodsInVc *stored, Occasion occasion) {
  if (stored && stored->OKFlag) return 0;
  if (const int error = CheckNumberAndDate(receipt, stored)) return error;
  if (const int error = occasion == Occasion::store ? CheckLocation(receipt) : 0) return error;
  for (int place = 0; place < std::ssize(RowsOf(receipt)); place++)
    if (const int error = CheckRow(receipt, place, occasion)) return error;
  if (occasion == Occasion::store) SumRows(receipt);
  const int refused = receipt.OKFlag ? PostingOf(receipt).keep() : 0;
  return refused ? SetFieldError(refused, &GoodsInVc::SerNr) : 0;
}

// ---- approving --------------------------------------------------------------------------------------------------------
// The goods arrive by the rules of all quantities (ledger/stock/quantities.h).

void PostApproved(const GoodsInVc &receipt) { StoreKeptPosting(SourceType::goodsReceipt, receipt.SerNr); }

// Of an approved one only the text is open.
void KeepGoodsReceipt(const GoodsInVc &stored, GoodsInVc &receipt) {
  if (stored.OKFlag) KeepAllBut(stored, receipt, &GoodsInVc::Comment);
}

// ---- from a purchase order --------------------------------------------------------------------------------------------

// What the order has in extra costs falls on its goods by their value. The answer is for one unit of that value.
m4val ExtraCostShare(const POVc &order, const m4val &rate) {
  const m4val value = ValueOfGoods(order);
  return EvalPercentText(MultiplyByRate(value, rate), order.AddOn) / value;
}

Row RowFor(const GoodsInVc &receipt, const POVc::Row &ordered, int decimals, const m4val &share) {
  Row row;
  row.ItemCode = ordered.ItemCode;
  row.Spec = ordered.Comment;
  row.VEItemCode = ordered.VEItemCode;
  row.Variant = ordered.Variant;
  // The order has its price for stock units, and its quantity in those of the supplier.
  const auto or1 = [](const m4val &units) { return units.isZero() ? 1 : units; };
  const m4val priced = or1(ordered.PriceUnit) * or1(ordered.UnitFactor);
  row.Price = M4ValRound(M4ValMulDivDisc(1, ordered.Price, priced, ordered.DiscPrc), decimals);
  const m4val addOn =
      EvalPercentText(MultiplyByRate(row.Price, receipt.ExchRate, 5),
                      Find<ItemSupplierVc>(ordered.ItemCode, receipt.VECode, ordered.VEItemCode)->AddOn);
  row.AddOn1 = Field2Str(&addOn, ftDec3); // as an amount in home currency
  row.ExtraAmount = share.isZero() ? m4val::blank() : M4ValRound(share * row.Price, 5);
  row.UnitCost = CalcCostPrice({.item = row.ItemCode,
                                .price = row.Price,
                                .rate = receipt.ExchRate,
                                .addOn1 = row.AddOn1,
                                .extraAmount = row.ExtraAmount});
  return row;
}

// Tells why there is nothing to receive: the rest is on receipts that nobody has approved yet.
void ShowDraftsOf(const POVc &order) {
  NameList drafts;
  for (const auto &receipt : Walk(GoodsInVc::By::PONr, order.SerNr))
    if (!receipt->OKFlag) drafts.add(receipt->SerNr);
  drafts.empty() ? ShowLangMessage(msg::NothingToReceive)
                 : ShowErrorMessage(texts::PurchaseOrders::OnGoodsReceipts, drafts.text());
}

// All that is on no receipt yet; units with a serial number of their own in a row each. When everything has arrived it is
// the rows without a quantity, so that what was too much can be taken back.
bool FillGoodsReceiptFromPurchaseOrder(GoodsInVc &receipt, const POVc &order) {
  if (order.Closed) {
    ShowLangMessage(msg::NothingToReceive);
    return false;
  }
  receipt.PONr = order.SerNr;
  receipt.VECode = order.VECode;
  receipt.VEName = order.VEName;
  receipt.CurncyCode = order.CurncyCode;
  receipt.Location = order.Location;
  receipt.ExchRate = order.ExchRate.isBlank() ? GetExchangeRate(order.CurncyCode, receipt.TransDate) : order.ExchRate;
  const m4val share = ExtraCostShare(order, receipt.ExchRate);
  const auto rows = RowsOf(order);
  for (int place = 0; place < std::ssize(rows); place++) {
    const auto item = Find<ItemVc>(rows[place].ItemCode);
    if (!item) continue;
    const bool isUnique = item->SerialMode == SerialMode::oneForEachUnit;
    Row row = RowFor(receipt, rows[place], isUnique ? 2 : 5, share);
    row.PORow = place;
    if (order.ReceivedFlag && HasRoomForRow(receipt)) AddRow(receipt, row);
    const m4val entered = std::max(rows[place].InReceiptsQty, rows[place].ReceivedQty);
    for (m4val left = rows[place].Qty - entered; left > 0 && HasRoomForRow(receipt); left -= row.Qty) {
      row.Qty = isUnique ? std::min(left, m4val(1)) : left;
      AddRow(receipt, row);
    }
  }
  SumRows(receipt);
  if (RowsOf(receipt).empty()) ShowDraftsOf(order);
  return !RowsOf(receipt).empty();
}

} // namespace

Posting PostingOf(const GoodsInVc &receipt) {
  const auto &accounts = Settings<SalesAccBlock>();
  const Str<10> stock = StockAccountOf({receipt.Location});
  const std::string supplier = receipt.VECode.str() + " " + receipt.VEName.str();
  Posting posting(SourceType::goodsReceipt, receipt.SerNr, receipt.TransDate,
                  TextWithRate(supplier, receipt.CurncyCode, receipt.ExchRate));
  for (const Row &row : RowsOf(receipt))
    if (const auto item = Find<ItemVc>(row.ItemCode); item->ItemType == ItemKind::stocked)
      posting.debit(stock, M4ValRound(row.Qty * row.UnitCost, 2), {.objects = ExpandObjectList(item->Objects)});
  posting.credit(accounts.ExtraCostAcc1, receipt.ExtraCost1, {.ownRow = true});
  posting.credit(accounts.ExtraCostAcc2, receipt.ExtraCost2, {.ownRow = true});
  posting.credit(accounts.ExtraCostAcc3, receipt.ExtraCost3, {.ownRow = true});
  posting.balanceOn(accounts.GoodsInAcc);
  return posting;
}

std::span<const RegisterRules> GoodsReceiptRules() {
  static const RegisterRules rules[] = {
      Rules<GoodsInVc>{
          .validate = ValidateGoodsReceipt,
          .beforeInsert = [](GoodsInVc &receipt) { PostApproved(receipt); },
          .keep = KeepGoodsReceipt,
          .beforeUpdate = [](GoodsInVc &receipt, const GoodsInVc &, Recid) { PostApproved(receipt); },
          .mayDelete = MayDeleteGoodsReceipt,
          .defaults = BeginGoodsReceipt,
          .resetDuplicate = CopyGoodsReceipt,
      },
  };
  return rules;
}

std::span<const RecordAction> GoodsReceiptActions() {
  static const RecordAction actions[] = {
      Action<GoodsInVc>{.number = RecordActions::approveGoodsReceipt,
                        .run = ApproveIfValid<GoodsInVc, ValidateGoodsReceipt>},
  };
  return actions;
}

std::span<const RecordWork> GoodsReceiptWorks() {
  static const RecordWork works[] = {
      {CreateFrom::goodsReceiptFromPurchaseOrder, FillGoodsReceiptFromPurchaseOrder, &GoodsInVc::PONr},
  };
  return works;
}

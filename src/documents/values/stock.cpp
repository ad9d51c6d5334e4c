// The fields of stock movements, stock issues and productions.
#include "blocks/ProductionFormBlock.h"
#include "blocks/StockBlock.h"
#include "blocks/StockIssueFormBlock.h"
#include "blocks/StockMoveFormBlock.h"
#include "documents/types.h"
#include "documents/values/barcodes.h"
#include "documents/values/documents.h"
#include "documents/values/lookups.h"
#include "registers/LocationVc.h"
#include "registers/ProdVc.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"
#include "texts/PrintJobs.h"

namespace {

// An empty code stands for the main location. One that does not exist has only its code.
LocationVc LocationOf(std::string_view code) {
  const Str<10> wanted = OwnOr(code, Settings<StockBlock>().Location);
  LocationVc location = *Find<LocationVc>(wanted);
  location.Code = wanted;
  return location;
}

// Goods that leave a location: for another one, or for good.
template <class T, m4val T::Row::*UnitCost> class OutgoingValues final : public RecordValues<T> {
public:
  using Row = typename T::Row;

  OutgoingValues(int kind, const T &record, BlockNumber forms, int title, const LocationVc &from, const LocationVc &to)
      : RecordValues<T>(kind, record, forms, title), from_(from), to_(to) {}

  DocValue row(int code, int index) const override {
    const Row &row = this->rowAt(index);
    switch (code) {
    case 13: return {row.Qty, ftDec3};
    case 14: return row.Spec;
    case 43: return row.SerialNr;
    case 118: return Code39Text(row.SerialNr);
    case 185: return row.*UnitCost;
    case 186: return items_[row.ItemCode]->Price;
    case 187: return atSalesPrice(row);
    case 188: return AtCost(row);
    default: return ItemCodeValue(code, row.ItemCode);
    }
  }

  DocValue head(const DocField &field) const override {
    const T &record = this->record_;
    switch (field.code) {
    case 69: return record.Comment;
    case 99: return record.TransDate;
    case 100: return record.SerNr;
    case 183: return Lines({from_.Addr1, from_.Addr2, from_.Addr3});
    case 184: return Lines({to_.Addr1, to_.Addr2, to_.Addr3});
    case 192: return from_.Name;
    case 193: return to_.Name;
    case 194: return to_.Phone;
    case 195: return from_.Phone;
    case 196: return to_.Fax;
    case 197: return from_.Fax;
    case 198: return to_.Contact;
    case 199: return from_.Contact;
    case 200: return from_.Code;
    case 201: return to_.Code;
    case 202: return SumOf(RowsOf(record), [&](const Row &row) { return atSalesPrice(row); });
    case 203: return SumOf(RowsOf(record), AtCost);
    case 204: return SumOf(RowsOf(record), &Row::Qty);
    default: return DocValue::unknown();
    }
  }

private:
  static m4val AtCost(const Row &row) { return Times(row.Qty, row.*UnitCost); }
  m4val atSalesPrice(const Row &row) const {
    const ItemVc &item = *items_[row.ItemCode];
    return item.Price.isBlank() ? item.Price : M4ValMulDivDisc2(row.Qty, item.Price, item.PriceQty, {});
  }

  const LocationVc from_, to_;
  ItemsOfDocument items_;
};

class ProductionValues final : public RecordValues<ProdVc> {
public:
  explicit ProductionValues(const ProdVc &production)
      : RecordValues(DocType::production, production, ProductionFormBlock::number, texts::PrintJobs::Production) {}

  DocValue row(int code, int index) const override {
    const ProdVc::Row &row = rowAt(index);
    switch (code) {
    case 20: return items_[row.ItemCode]->Unit;
    case 160: return row.Spec;
    case 185: return row.UnitCost;
    case 274: return row.SerialNr;
    case 337: return row.UseQty;
    case 338: return row.MakeQty;
    case 339: return row.ExtraCost;
    default: return ItemCodeValue(code, row.ItemCode);
    }
  }

  DocValue head(const DocField &field) const override {
    const ProdVc &production = record_;
    switch (field.code) {
    case 48: return production.Location;
    case 204: return production.ProdQty;
    case 265: return production.Comment;
    case 340: return production.TransDate;
    case 341: return production.Recipe;
    case 342: return production.RecipeName;
    case 343: return production.SerNr;
    case 392: return OwnOr(LocationOf(production.Location).Name, production.Location);
    default: return DocValue::unknown();
    }
  }

private:
  ItemsOfDocument items_;
};

} // namespace

DocPointer StockMovementDocument(const StockMovVc &movement) {
  return std::make_unique<OutgoingValues<StockMovVc, &StockMovVc::Row::NewCost>>(
      DocType::stockMovement, movement, StockMoveFormBlock::number, texts::PrintJobs::StockDocument,
      LocationOf(movement.FrLocation), LocationOf(movement.ToLocation));
}

DocPointer StockIssueDocument(const StockOutVc &issue) {
  return std::make_unique<OutgoingValues<StockOutVc, &StockOutVc::Row::UnitCost>>(
      DocType::stockIssue, issue, StockIssueFormBlock::number, texts::PrintJobs::StockIssue, LocationOf(issue.Location),
      LocationVc());
}

DocPointer ProductionDocument(const ProdVc &production) { return std::make_unique<ProductionValues>(production); }

// The fields that stock movements, stock issues and productions can print.
#include "blocks/ProductionFormBlock.h"
#include "blocks/StockBlock.h"
#include "blocks/StockIssueFormBlock.h"
#include "blocks/StockMoveFormBlock.h"
#include "documents/values/barcodes.h"
#include "documents/values/documents.h"
#include "documents/values/lookups.h"
#include "lists/documents.h"
#include "lists/form-fields.h"
#include "registers/LocationVc.h"
#include "registers/ProdVc.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"
#include "texts/PrintJobs.h"

namespace {

// Reads a stock location. An empty code is the main location. If the location does not exist, returns a record that has
// only the code.
LocationVc LocationOf(std::string_view code) {
  const Str<10> wanted = OwnOr(code, Settings<StockBlock>().Location);
  LocationVc location = *Find<LocationVc>(wanted);
  // Matters when nothing was found: for a missing location "B7" the record then has the code "B7"
  // and an empty name, so that a form can still print the code.
  location.Code = wanted;
  return location;
}

// Documents for goods that leave a location: movements to another location, and stock issues.
template <class T, m4val T::Row::*UnitCost> class OutgoingValues final : public RecordValues<T> {
public:
  using Row = typename T::Row;

  // The base class keeps only a reference to the record, which has to outlive this object. The
  // locations are copied, as the callers pass temporaries.
  OutgoingValues(int kind, const T &record, BlockNumber forms, int title, const LocationVc &from, const LocationVc &to)
      : RecordValues<T>(kind, record, forms, title), from_(from), to_(to) {}

  // DocFieldValue asks here before total() and head(), so a code that is answered here never
  // reaches them. Codes without a case go to ItemCodeValue, whose answer then decides whether the
  // search goes on. An index outside the rows gives an empty row.
  DocValue row(int code, int index) const override {
    const Row &row = this->rowAt(index);
    switch (code) {
    case FormField::quantity: return {row.Qty, ftDec3};
    case FormField::description: return row.Spec;
    case FormField::serialNumber: return row.SerialNr;
    case FormField::serialNumberAsCode39: return Code39Text(row.SerialNr);
    // The cost field is a template argument, as movements and issues keep it in different members.
    // It is printed with 2 decimals, 1.2345 as 1.23, but AtCost calculates with the unrounded
    // cost.
    case FormField::unitCost: return row.*UnitCost;
    case FormField::salesPrice: return items_[row.ItemCode]->Price;
    case FormField::rowAtSalesPrice: return atSalesPrice(row);
    case FormField::rowCost: return AtCost(row);
    default: return ItemCodeValue(code, row.ItemCode);
    }
  }

  // Both locations were read when the document was made. In a stock issue `to_` is an empty
  // record, but its fields still count as known, so the form does not print " X " for them.
  DocValue head(const DocField &field) const override {
    const T &record = this->record_;
    switch (field.code) {
    case FormField::comment: return record.Comment;
    case FormField::deliveryDate: return record.TransDate;
    case FormField::deliveryNumber: return record.SerNr;
    case FormField::fromLocationAddress: return Lines({from_.Addr1, from_.Addr2, from_.Addr3});
    case FormField::toLocationAddress: return Lines({to_.Addr1, to_.Addr2, to_.Addr3});
    case FormField::fromLocationName: return from_.Name;
    case FormField::toLocationName: return to_.Name;
    case FormField::toLocationTelephone: return to_.Phone;
    case FormField::fromLocationTelephone: return from_.Phone;
    case FormField::toLocationFax: return to_.Fax;
    case FormField::fromLocationFax: return from_.Fax;
    case FormField::toLocationContact: return to_.Contact;
    case FormField::fromLocationContact: return from_.Contact;
    case FormField::fromLocation: return from_.Code;
    case FormField::toLocation: return to_.Code;
    default: return DocValue::unknown();
    }
  }

  // Adds up all rows of the record, not just those on the current page, as DocFieldValue prints
  // the result on the last page only.
  DocValue total(const DocField &field) const override {
    const auto rows = RowsOf(this->record_);
    switch (field.code) {
    case FormField::totalAtSalesPrice: return SumOf(rows, [&](const Row &row) { return atSalesPrice(row); });
    case FormField::totalCostOrPayment: return SumOf(rows, AtCost);
    case FormField::totalQuantity: return {SumOf(rows, &Row::Qty), ftDec3};
    default: return DocValue::unknown();
    }
  }

private:
  static m4val AtCost(const Row &row) { return Times(row.Qty, row.*UnitCost); }
  // An item with a blank price gives a blank amount instead of a calculated one. Otherwise
  // PriceQty goes into the calculation too, so the result can differ from the quantity times the
  // printed sales price.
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
    case FormField::unit: return UnitText(items_[row.ItemCode]->Unit, {});
    case FormField::text: return row.Spec;
    case FormField::unitCost: return row.UnitCost;
    case FormField::assetSerialNumber: return row.SerialNr;
    case FormField::quantityConsumed: return {row.UseQty, ftDec3};
    case FormField::quantityProduced: return {row.MakeQty, ftDec3};
    case FormField::extraCostOrBankFee: return row.ExtraCost;
    default: return ItemCodeValue(code, row.ItemCode);
    }
  }

  DocValue head(const DocField &field) const override {
    const ProdVc &production = record_;
    switch (field.code) {
    case FormField::location: return production.Location;
    // This class has no total(), so the quantity is printed on every page. OutgoingValues answers
    // the same code in total(), which limits it to the last page.
    case FormField::totalQuantity: return {production.ProdQty, ftDec3};
    case FormField::textLines: return production.Comment;
    case FormField::productionDate: return production.TransDate;
    case FormField::recipe: return production.Recipe;
    case FormField::recipeName: return production.RecipeName;
    case FormField::productionNumber: return production.SerNr;
    // The location is read only when a form has this field. If it does not exist or has no name,
    // the code in the production is printed instead.
    case FormField::locationName: return OwnOr(LocationOf(production.Location).Name, production.Location);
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

// The second location is a plain empty record. LocationOf with an empty code would read the main
// location, and the issue would print it as its destination.
DocPointer StockIssueDocument(const StockOutVc &issue) {
  return std::make_unique<OutgoingValues<StockOutVc, &StockOutVc::Row::UnitCost>>(
      DocType::stockIssue, issue, StockIssueFormBlock::number, texts::PrintJobs::StockIssue, LocationOf(issue.Location),
      LocationVc());
}

DocPointer ProductionDocument(const ProdVc &production) { return std::make_unique<ProductionValues>(production); }

// The fields that purchase orders, goods receipts, and the labels for received units can print.
#include "blocks/GoodsInFormBlock.h"
#include "blocks/GoodsInLabelBlock.h"
#include "blocks/PurchOrderFormBlock.h"
#include "blocks/SalesAccBlock.h"
#include "documents/values/barcodes.h"
#include "documents/values/documents.h"
#include "documents/values/sales.h"
#include "ledger/money/vat.h"
#include "lists/documents.h"
#include "lists/form-fields.h"
#include "registers/GoodsInVc.h"
#include "registers/POVc.h"
#include "texts/PrintJobs.h"
#include "values/SalesKind.h"

namespace {

// Returns how many units the price in this row is for. 0 means one unit.
m4val UnitsPriced(const POVc::Row &row) {
  // A zero must not enter the product, as it would wipe out the other number. PriceUnit 100 with
  // UnitFactor 12 gives 1200, and with UnitFactor 0 it gives 100. If both are zero, the result is
  // 0, which SharedPrice treats as one unit.
  if (row.UnitFactor.isZero()) return row.PriceUnit;
  return row.PriceUnit.isZero() ? row.UnitFactor : row.PriceUnit * row.UnitFactor;
}

// Most fields come from the order as it is stored. Items, suppliers and the delivery customer are
// looked up only for what the order does not hold itself.
class PurchaseOrderValues final : public RecordValues<POVc> {
public:
  explicit PurchaseOrderValues(const POVc &order)
      : RecordValues(DocType::purchaseOrder, order, PurchOrderFormBlock::number, texts::PrintJobs::Order) {
    form.language = order.LangCode;
  }

  DocValue row(int code, int index) const override {
    const POVc::Row &row = rowAt(index);
    switch (code) {
    case FormField::quantity: return {row.Qty, ftDec3};
    case FormField::description: return row.Comment;
    // Divides by UnitFactor alone, while priceForOne below also divides by PriceUnit. For a price
    // of 1200, a factor of 12 and a price unit of 10, this field prints 100 and priceForOne prints
    // 10.
    case FormField::unitPrice: return SharedPrice(row.Price, row.UnitFactor);
    case FormField::discountPercent: return row.DiscPrc;
    case FormField::rowSum: return row.Sum;
    case FormField::vatCode: return row.VATCode;
    // The unit is taken from the item's record, not from the row, and its text is in the language
    // of the order.
    case FormField::unit: return UnitText(items_[row.ItemCode]->Unit, record_.LangCode);
    case FormField::supplierItemAsCode39: return Code39Text(row.VEItemCode);
    case FormField::supplierItem: return row.VEItemCode;
    case FormField::supplierQuantity: return {row.Qty, ftDec3};
    case FormField::supplierItemAsEAN13: return Ean13Text(row.VEItemCode);
    case FormField::priceUnit: return {row.PriceUnit, ftDec3};
    case FormField::priceForOne: return SharedPrice(row.Price, UnitsPriced(row));
    // Codes not listed above are passed on with the item code of the row, so fields about the item
    // code need no case here.
    default: return ItemCodeValue(code, row.ItemCode);
    }
  }

  DocValue head(const DocField &field) const override {
    const POVc &order = record_;
    switch (field.code) {
    // The name is in VEName, so the general AddressOf, which reads Addr0, does not fit. These
    // lines are the order's own and do not follow later changes in the supplier's record.
    case FormField::nameAndAddress: return Lines({order.VEName, order.Addr1, order.Addr2, order.Addr3});
    case FormField::deliveryNameAndAddress: return DeliveryAddressOf(order);
    case FormField::comment: return order.Comment;
    case FormField::paymentTerms: return PaymentTermsText(order.PayTerm, order.LangCode);
    case FormField::ourContact: return order.OurContact;
    case FormField::customerContact: return order.VEContact;
    case FormField::plannedDelivery: return order.PlanDel;
    case FormField::deliveryModeCode: return order.DelMode;
    case FormField::deliveryMode: return DeliveryModeText(order.DelMode, order.LangCode);
    case FormField::currency: return CurrencyOrHome(order.CurncyCode);
    case FormField::deliveryTermsCode: return order.DelTerms;
    case FormField::deliveryTerms: return DeliveryTermsText(order.DelTerms, order.LangCode);
    // Comes from the company's settings and is the same for all orders.
    case FormField::latePaymentInterest: return Settings<InterestBlock>().InterestPrc;
    case FormField::supplierFax: return Find<SupplierVc>(order.VECode)->Fax;
    case FormField::purchaseOrderDate: return order.TransDate;
    case FormField::recordNumber: return order.SerNr;
    case FormField::supplierCodeOrDeliveryNumber: return order.VECode;
    case FormField::ourCustomerNumber: return Find<SupplierVc>(order.VECode)->CustNr;
    // Passing the customer's record selects the AddressOf for customers, which starts with Name
    // instead of Addr0.
    case FormField::deliveryCustomerAddress: return AddressOf(*Find<CustVc>(order.DelCustCode));
    default: return DocValue::unknown();
    }
  }

  DocValue total(const DocField &field) const override {
    switch (field.code) {
    // The sums are printed as stored in the order. They are not worked out again from the rows.
    case FormField::netSum: return record_.NetSum;
    case FormField::vatSum: return record_.VATSum;
    case FormField::total: return record_.Total;
    case FormField::totalInWords: return AmountInWords(record_.Total, ftAmount, record_.CurncyCode);
    default: return DocValue::unknown();
    }
  }

private:
  ItemsOfDocument items_;
};

// ---- goods receipts -------------------------------------------------------------------------------------------------

m4val RowCost(const GoodsInVc::Row &row) { return Times(row.Qty, row.UnitCost); }

// The sales price of an item for domestic customers, with or without VAT. The price in the item's record includes VAT
// if the company has set this for all prices.
m4val SalesPrice(const ItemVc &item, bool withVat) {
  // Tells whether the stored price includes VAT. `withVat` tells what the caller wants.
  const bool hasVat = Settings<SalesAccBlock>().InclVAT;
  // A blank price stays blank, and a price that already has the wanted form is returned unchanged.
  if (item.Price.isBlank() || hasVat == withVat) return item.Price;
  // CalcVatAmount is told whether the price includes VAT, because the VAT is a different share of
  // it in each case. At 25%, it is 25 both for 125 with VAT and for 100 without.
  const m4val vat = CalcVatAmount(GetItemVatCode(item.Code, SalesKind::domestic), item.Price, hasVat);
  // Here the stored price is known to be of the other kind. So VAT is added if it is wanted and
  // taken off if it is not: 100 becomes 125, or 125 becomes 100.
  return withVat ? item.Price + vat : item.Price - vat;
}

// How many percent the sales price is above the cost.
m4val MarkupOf(const ItemVc &item, const m4val &unitCost) {
  // A sales price can be for 100 units. Then it is compared with the cost of 100 units.
  const m4val cost = item.PriceQty.isZero() ? unitCost : unitCost * item.PriceQty;
  // The price is taken without VAT, whatever the setting for prices is. A price of 60 for 100
  // units at a unit cost of 0.50 is compared with 50 and gives 20. A price below the cost gives a
  // negative percentage.
  return SalesPrice(item, false) / cost * 100 - 100;
}

// Not final, because the label below inherits all fields and changes only which row is printed.
class GoodsReceiptValues : public RecordValues<GoodsInVc> {
public:
  explicit GoodsReceiptValues(const GoodsInVc &receipt)
      : RecordValues(DocType::goodsReceipt, receipt, GoodsInFormBlock::number, texts::PrintJobs::GoodsReceipt) {}

  DocValue row(int code, int index) const override {
    const GoodsInVc::Row &row = rowAt(index);
    // The record can be empty if the item is not found. markupPercent tests for this.
    const Record<ItemVc> &item = items_[row.ItemCode];
    switch (code) {
    case FormField::quantity: return {row.Qty, ftDec3};
    case FormField::description: return row.Spec;
    case FormField::serialNumber: return row.SerialNr;
    case FormField::inventoryCode: return item->InvCode;
    case FormField::itemWithDefaultSupplier: return row.VEItemCode;
    case FormField::serialNumberAsCode39: return Code39Text(row.SerialNr);
    // The two cost fields differ: rowUnitCost prints UnitCost, while unitCost prints the Price of
    // the row. On labels, unitCost prints UnitCost as well.
    case FormField::rowUnitCost: return row.UnitCost;
    case FormField::unitCost: return row.Price;
    case FormField::rowCost: return RowCost(row);
    case FormField::itemCostPrice: return item->CostPrice;
    case FormField::salesPriceWithoutVAT: return SalesPrice(*item, false);
    case FormField::surcharge: return row.AddOn1;
    // Without an item, there is no sales price to compare with the cost, so the markup depends on
    // the item being found.
    case FormField::markupPercent: return When(bool(item), {MarkupOf(*item, row.UnitCost), ftSignPercent});
    case FormField::usualLocation: return item->Location;
    case FormField::salesPriceWithVAT: return SalesPrice(*item, true);
    default: return ItemCodeValue(code, row.ItemCode);
    }
  }

  DocValue head(const DocField &field) const override {
    const GoodsInVc &receipt = record_;
    switch (field.code) {
    case FormField::nameAndAddress: return supplierAddress();
    case FormField::location: return receipt.Location;
    case FormField::comment:
    case FormField::text: return receipt.Comment;
    case FormField::documentNumber:
    case FormField::receiptNumber: return receipt.SerNr;
    case FormField::currency: return CurrencyOrHome(receipt.CurncyCode);
    case FormField::exchangeRate: return {receipt.ExchRate, ftDec4};
    case FormField::purchaseOrderNumber: return receipt.PONr;
    case FormField::receiptRegistrationDate: return receipt.RegDate;
    case FormField::receiptSupplier: return receipt.VECode;
    case FormField::supplierOrPayeeName: return receipt.VEName;
    case FormField::receiptOrPaymentDate: return receipt.TransDate;
    default: return DocValue::unknown();
    }
  }

  DocValue total(const DocField &field) const override {
    switch (field.code) {
    case FormField::totalCostOrPayment: return record_.Total;
    case FormField::quantityReceived: return {record_.TotQty, ftDec3};
    default: return DocValue::unknown();
    }
  }

private:
  // The address comes from the supplier's record, unlike the name, which head() prints from the
  // receipt. The name is not one of these lines, so a form has to print it as a field of its own.
  DocValue supplierAddress() const {
    const auto supplier = Find<SupplierVc>(record_.VECode);
    return Lines({Str<20>(supplier->Addr1), Str<20>(supplier->Addr2), Str<20>(supplier->Addr3)});
  }

  ItemsOfDocument items_;
};

// The label for one row of a goods receipt. It can also print all other fields of the goods receipt.
class GoodsReceiptLabelValues final : public GoodsReceiptValues {
public:
  // The base class first sets everything up as a goods receipt. The body runs after that and
  // replaces the type, the title and the form.
  GoodsReceiptLabelValues(const GoodsInVc &receipt, int row) : GoodsReceiptValues(receipt), row_(row) {
    type = DocType::goodsReceiptLabel;
    entitle(texts::PrintJobs::StockDocument, receipt.SerNr);
    form.block = GoodsInLabelBlock::number;
    // The document is its own only label. As it holds a pointer to itself, it must stay at the
    // same address, so do not copy or move it.
    labels = {this};
  }

  // The index is ignored: wherever the form prints a row, it gets the row of this label. The call
  // names the base class, since a plain row() would call this method again without end.
  DocValue row(int code, int) const override {
    return code == FormField::unitCost ? DocValue(rowAt(row_).UnitCost) : GoodsReceiptValues::row(code, row_);
  }

private:
  const int row_;
};

} // namespace

DocPointer PurchaseOrderDocument(const POVc &order) { return std::make_unique<PurchaseOrderValues>(order); }
DocPointer GoodsReceiptDocument(const GoodsInVc &receipt) { return std::make_unique<GoodsReceiptValues>(receipt); }
// `row` is the position of the row in the receipt. Each label is a document of its own, so a
// receipt with three rows needs three calls to label them all.
DocPointer GoodsReceiptLabel(const GoodsInVc &receipt, int row) {
  return std::make_unique<GoodsReceiptLabelValues>(receipt, row);
}

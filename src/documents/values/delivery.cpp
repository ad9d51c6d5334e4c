// The fields that delivery notes, picking lists and delivery labels can print. A delivery has no prices: these are
// taken from the rows of its order.
#include "blocks/PickingFormBlock.h"
#include "blocks/RecipePrintBlock.h"
#include "blocks/ShipLabelFormBlock.h"
#include "blocks/ShipmentForm2Block.h"
#include "blocks/ShipmentFormBlock.h"
#include "documents/values/barcodes.h"
#include "documents/values/documents.h"
#include "documents/values/sales.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "ledger/stock/deliveryvalue.h"
#include "ledger/stock/recipes.h"
#include "lists/documents.h"
#include "lists/form-fields.h"
#include "registers/OrderVc.h"
#include "registers/ShipVc.h"
#include "texts/PrintJobs.h"

namespace {

// Turns a delivery into printable values for a delivery note, its copy, a picking list or a label.
// The constructor first expands the delivered rows, adding rows for the components of recipe items
// where the settings ask for it, and looks up the customer and the order. After that, row(),
// head() and total() answer one field code at a time from these members and change nothing.
// Prices, discounts and VAT codes come from the order row that a delivered row points to, so a row
// without one has no sales value. FormsOf picks the form, and a delivery note that is not yet
// approved with OKFlag gets the form of the picking list.
BlockNumber FormsOf(int type, const ShipVc &shipment) {
  switch (type) {
  case DocType::deliveryNote: return shipment.OKFlag ? ShipmentFormBlock::number : PickingFormBlock::number;
  case DocType::pickingList: return PickingFormBlock::number;
  case DocType::deliveryCopy: return ShipmentForm2Block::number;
  default: return ShipLabelFormBlock::number;
  }
}

// A bullet. It has the same code in all character sets.
constexpr std::string_view componentMark = "\x95 ";

// Qty and shown differ only in an item row that is followed by its components: Qty keeps the
// delivered quantity for the value of the row, while shown is blank. Use shown for what is printed
// as a quantity, and Qty for money.
struct DeliveryRow : ShipVc::Row {
  m4val shown; // the printed quantity; blank if the components of the item are printed in the next rows
  bool isComponent = false;
};

// The settings work in reverse: components are listed when OnDelivery or OnPicking is off.
// Delivery copies and labels get false here, so they list the items alone.
bool ShowsComponents(int type) {
  const auto &alone = Settings<RecipePrintBlock>();
  return (type == DocType::deliveryNote && !alone.OnDelivery) || (type == DocType::pickingList && !alone.OnPicking);
}

// Keeps the order of the delivery and puts components directly behind their item. An item with two
// components gives three rows: the item with a blank shown quantity, then the two parts with their
// own quantities. An item for which ComponentsOf finds nothing stays one row that shows Qty.
std::vector<DeliveryRow> ExpandShipmentRecipes(int type, const ShipVc &shipment) {
  std::vector<DeliveryRow> rows;
  for (const ShipVc::Row &row : RowsOf(shipment)) {
    std::vector<Component> components;
    if (ShowsComponents(type)) components = ComponentsOf(row.ItemCode, row.Recipe, row.Qty);
    rows.push_back({row, components.empty() ? row.Qty : m4val::blank()});
    for (const Component &component : components) {
      // The -1 lies outside the range that orderRowOf accepts, so a component gets no price, VAT
      // or sum from the order. The value stays in the row of the item and is not counted twice.
      ShipVc::Row part{.OrdRow = -1, .ItemCode = component.item, .Qty = component.quantity, .Location = row.Location};
      part.Spec = component.text;
      // Blank differs from zero here: orderedUnit, for example, prints no unit when the ordered
      // quantity is blank.
      part.ToShipQty = part.UnitCost = m4val::blank();
      rows.push_back({part, component.quantity, true});
    }
  }
  return rows;
}

class DeliveryValues final : public DocValues {
public:
  // The delivery is kept by reference, so it must live as long as this object. The rows are copied
  // and expanded once, and all fields work on that expanded list.
  DeliveryValues(int kind, const ShipVc &shipment) : shipment_(shipment), rows_(ExpandShipmentRecipes(kind, shipment)) {
    const bool isLabel = kind == DocType::deliveryLabel;
    type = kind;
    entitle(isLabel ? texts::PrintJobs::StockDocument : texts::PrintJobs::Delivery, shipment.SerNr);
    form = {.block = FormsOf(kind, shipment), .series = ShipVc::number, .serial = shipment.SerNr};
    // A label sets no language for its form. For the other documents the delivery mode is passed
    // as the second key for choosing a form.
    if (!isLabel) form.language = shipment.LangCode, form.secondLanguage = shipment.DelMode;
    // Counts the component rows too, so that the indexes given to row() cover the expanded list.
    rowCount = static_cast<int>(rows_.size());
    recipient = RecipientOf(*customer_);
    // The object is its own single label. The list holds its address, so the object must stay
    // where it was created.
    if (isLabel) labels = {this};
  }

  DocValue row(int code, int index) const override {
    const DeliveryRow &row = RowOrEmpty(rows_, index);
    const ItemVc &item = *items_[row.ItemCode];
    // Null for components and for rows that match no row of the order. The cases below must test
    // it before they read a price.
    const OrderVc::Row *ordered = orderRowOf(row);
    // A lambda, so that the supplier is looked up only for the fields that print bought items.
    const auto isBought = [&] { return bool(DefaultItemSupplierRecord(row.ItemCode)); };
    switch (code) {
    case FormField::item:
    case FormField::itemWithBlanks:
      return std::string(row.isComponent ? componentMark : "").append(ItemCodeValue(code, row.ItemCode).text());
    case FormField::description: return row.Spec;
    case FormField::unitPrice: return ordered ? ordered->Price : m4val::blank();
    case FormField::discountPercent: return {ordered ? ordered->vRebate : m4val::blank(), ftDec1};
    case FormField::rowVAT: return vatOf(row);
    case FormField::deliveryRowUnitCost: return row.UnitCost;
    case FormField::serialNumber: return row.SerialNr;
    case FormField::deliveredQuantity: return {row.shown, ftDec3};
    case FormField::orderedQuantity: return {row.ToShipQty, ftDec3};
    // With 10 to ship and 7 delivered this prints 3. When everything is delivered, the condition
    // fails and no 0 is printed.
    case FormField::quantityNotDelivered: return When(row.ToShipQty > row.Qty, {row.ToShipQty - row.Qty, ftDec3});
    case FormField::inventoryCode: return item.InvCode;
    case FormField::deliveryRowSum: return valueOf(row);
    case FormField::itemWithDefaultSupplier: return When(isBought(), row.ItemCode);
    case FormField::descriptionWithDefaultSupplier: return When(isBought(), row.Spec);
    case FormField::quantityWithDefaultSupplier: return When(isBought(), {row.shown, ftDec3});
    // Follows the printed quantity, so an item row whose quantity has moved to its components
    // shows no unit either.
    case FormField::unitWithSupplier: return When(!row.shown.isBlank(), UnitText(item.Unit, order_->LangCode));
    case FormField::orderedUnit: return When(!row.ToShipQty.isBlank(), UnitText(item.Unit, order_->LangCode));
    // Uses Qty and not shown, so that an item listed with its components still prints its cost
    // value.
    case FormField::deliveredRowValue: return Times(row.Qty, row.UnitCost);
    case FormField::rowLocation: return row.Location;
    case FormField::priceWithVAT: return priceWithVat(row);
    case FormField::deliveryRowWithVAT: return When(ordered, toPay(row));
    // Codes not handled above are tried as fields of the item code first, then as fields of the
    // item record.
    default: return FirstKnown(ItemCodeValue(code, row.ItemCode), ItemValue(code, item, row.shown, order_->LangCode));
    }
  }

  DocValue head(const DocField &field) const override {
    const ShipVc &shipment = shipment_;
    const OrderVc &order = *order_;
    // Fields of the head that concern an item, such as the serial number, the supplier address and
    // the usual location, are taken from the first row alone.
    const DeliveryRow &first = RowOrEmpty(rows_, 0);
    // The last filled address line is taken as the one with postal code and town. From "00100
    // Helsinki" the leading digits become the postal code and the rest the town.
    const std::string_view lastLine = LastFilled({shipment.Addr1, shipment.Addr2, shipment.Addr3});
    // OrdAddrFlag replaces the address of the delivery with that of the order. The numbered
    // delivery lines use the same choice, so they agree with the whole address.
    const auto address = [&] { return shipment.OrdAddrFlag ? AddressOf(order) : AddressOf(shipment); };
    switch (field.code) {
    case FormField::nameAndAddress: return AddressOf(shipment);
    case FormField::deliveryAddressLines: return Lines({shipment.Addr1, shipment.Addr2, shipment.Addr3});
    case FormField::invoiceCustomerAddress: return invoiceAddress();
    case FormField::location: return shipment.Location;
    case FormField::deliveryElseOrderAddress: return address();
    case FormField::comment: return shipment.Comment;
    case FormField::customerCode: return shipment.CustCode;
    case FormField::secondContact: return customer_->Contact2;
    case FormField::paymentTerms: return When(bool(order_), PaymentTermsText(order.PayDeal, shipment.LangCode));
    case FormField::ourContact: return order.OurContact;
    case FormField::customerContact: return order.CustContact;
    case FormField::plannedDelivery: return order.PlanDel;
    case FormField::deliveryModeCode: return shipment.DelMode;
    case FormField::deliveryMode: return DeliveryModeText(shipment.DelMode, shipment.LangCode);
    case FormField::salespersonCode: return order.SalesMan;
    case FormField::deliveryTermsCode: return order.DelTerms;
    case FormField::deliveryTerms: return DeliveryTermsText(order.DelTerms, shipment.LangCode);
    case FormField::fax: return customer_->Fax;
    case FormField::telephone: return customer_->Phone;
    case FormField::waybillNumber: return shipment.WaybillNr;
    case FormField::deliveryDate: return shipment.ShipDate;
    case FormField::deliveryNumber: return shipment.SerNr;
    case FormField::deliveredOrderNumber: return shipment.OrderNr;
    case FormField::deliveryLine1: return LineOf(address(), 1);
    case FormField::deliveryLine2: return LineOf(address(), 2);
    case FormField::deliveryLine3: return LineOf(address(), 3);
    case FormField::deliveryLine4: return LineOf(address(), 4);
    case FormField::orderDate: return order.OrdDate;
    case FormField::customerOrderNumber: return order.CustOrdNr;
    case FormField::orderComment: return order.Comment;
    case FormField::customerVATNumber: return customer_->VATNr;
    // An order number of -1 means that the delivery has no order, and then no reference is made.
    case FormField::orderReference: return When(shipment.OrderNr != -1, OrderReference(shipment.OrderNr));
    case FormField::customerRegistrationNumber: return customer_->OrgNr;
    case FormField::callBeforeDelivery: return When(shipment.NotifyFlag, "X");
    // The comment of the delivery serves as the number to call, with the telephone number of the
    // customer as the fallback.
    case FormField::numberToCall: return When(shipment.NotifyFlag, OwnOr(shipment.Comment, customer_->Phone));
    case FormField::personToCall: return When(shipment.NotifyFlag, order.CustContact);
    case FormField::town: return SplitLeadingDigits(lastLine).town;
    case FormField::lastAddressLine: return lastLine;
    case FormField::postalCode: return SplitLeadingDigits(lastLine).postalCode;
    case FormField::serialNumberAsCode39: return Code39Text(first.SerialNr);
    case FormField::furtherAddressLine1: return shipment.ExtraAddr0;
    case FormField::furtherAddressLine2: return shipment.ExtraAddr1;
    case FormField::furtherAddressLine3: return shipment.ExtraAddr2;
    case FormField::furtherAddressLine4: return shipment.ExtraAddr3;
    case FormField::furtherAddressLine5: return shipment.ExtraAddr4;
    case FormField::numberOfLabels: return shipment.Labels;
    case FormField::deliveryAddress1: return DefaultSupplierOfItem(first.ItemCode)->Addr1;
    case FormField::deliveryAddress2: return DefaultSupplierOfItem(first.ItemCode)->Addr2;
    case FormField::deliveryAddress3: return DefaultSupplierOfItem(first.ItemCode)->Addr3;
    case FormField::address1: return shipment.Addr1;
    case FormField::address2: return shipment.Addr2;
    case FormField::address3: return shipment.Addr3;
    case FormField::invoiceCustomerLine: return LineOf(invoiceAddress(), TextToInt(field.parameter) - 1);
    case FormField::deliveryDateInWords: return {shipment.ShipDate, ftLongDate};
    case FormField::usualLocation: return items_[first.ItemCode]->Location;
    case FormField::orderNameAndAddress: return AddressOf(order);
    // The total of the whole order, even if this delivery is only a part of it. The value of what
    // is delivered comes from total().
    case FormField::orderTotal: return When(bool(order_), order.Total);
    default: return DocValue::unknown();
    }
  }

  DocValue total(const DocField &field) const override {
    using Row = DeliveryRow;
    switch (field.code) {
    case FormField::vatSum: return SumOf(rows_, [&](const Row &row) { return vatOf(row); });
    // Calculated by the ledger from the delivery and the order, whereas deliveryTotal below adds
    // up the row values printed here.
    case FormField::total: return totalAtOrderPrices();
    case FormField::totalInWords: return AmountInWords(totalAtOrderPrices(), ftAmount, order_->CurncyCode);
    case FormField::totalVolume: return shipment_.TotVolume;
    case FormField::totalWeight: return shipment_.TotWeight;
    case FormField::deliveredWeight:
      // Multiplies the shown quantity, so that where components are listed, their weights are used
      // in place of the weight of their item. The volume below follows the same rule.
      return SumOf(rows_, [&](const Row &row) { return row.shown * items_[row.ItemCode]->Weight; });
    case FormField::deliveredVolume:
      return SumOf(rows_, [&](const Row &row) { return row.shown * items_[row.ItemCode]->Volume; });
    case FormField::deliveryTotal: return SumOf(rows_, [&](const Row &row) { return valueOf(row); });
    case FormField::deliveredValue: return SumOf(rows_, [](const Row &row) { return row.Qty * row.UnitCost; });
    default: return DocValue::unknown();
    }
  }

private:
  // OrdRow is an index from zero. In an order with three rows, 0 to 2 give a row, while -1 and 3
  // give null.
  const OrderVc::Row *orderRowOf(const DeliveryRow &row) const {
    return row.OrdRow >= 0 && row.OrdRow < std::ssize(order_.rows()) ? &order_.rows()[row.OrdRow] : nullptr;
  }

  // Combines the delivered quantity with the price terms of the order row. The result is blank
  // without an order row or a quantity, and vatOf relies on this.
  m4val valueOf(const DeliveryRow &row) const {
    const OrderVc::Row *ordered = orderRowOf(row);
    return ordered && !row.Qty.isBlank() ? PriceOf(row.Qty, *ordered) : m4val::blank();
  }

  m4val vatOf(const DeliveryRow &row) const {
    const m4val value = valueOf(row);
    if (value.isBlank()) return value;
    // The order row can be read without a test, because valueOf gives a blank when there is none
    // and the function has then returned.
    return CalcDocumentRowVat(SalesRow::item, order_->SalesKind, orderRowOf(row)->VATCode, value, order_->InclVAT).vat;
  }
  // Without an order row the result is not a blank, so callers test for the row first:
  // deliveryRowWithVAT with When, and priceWithVat by returning early.
  m4val toPay(const DeliveryRow &row) const {
    const OrderVc::Row *ordered = orderRowOf(row);
    return ordered ? AmountToPay(order_->SalesKind, ordered->VATCode, valueOf(row), order_->InclVAT) : m4val();
  }

  m4val priceWithVat(const DeliveryRow &row) const {
    const OrderVc::Row *ordered = orderRowOf(row);
    // A quantity of zero must stop here, as the VAT is divided by it below.
    if (!ordered || row.Qty.isZero()) return m4val::blank();
    // How many units the price is for: a price can be given for 100 units.
    const m4val units = ordered->PriceUnit.isZero() ? m4val(1) : ordered->PriceUnit;
    // Spreads the VAT of the row over the quantity and scales it to the price unit. At 100 for 100
    // units, 50 delivered units are worth 50, and 25% VAT adds 12.50. 12.50 * 100 / 50 is 25, so
    // the price with VAT is 125.
    return ordered->Price + (toPay(row) - valueOf(row)) * units / row.Qty;
  }

  m4val totalAtOrderPrices() const {
    return order_ ? DeliveryValueAtOrderPrices(shipment_, *order_).total : m4val::blank();
  }

  // If the order names another customer for the invoice, the address comes from that customer's
  // record, otherwise from the order itself.
  DocValue invoiceAddress() const {
    return order_->InvCustCode.empty() ? AddressOf(*order_) : AddressOf(*Find<CustVc>(order_->InvCustCode));
  }

  // Must stay the first member: the initializers of customer_ and order_ below read it, and
  // members are initialized in the order of declaration.
  const ShipVc &shipment_;
  const std::vector<DeliveryRow> rows_;
  const Record<CustVc> customer_ = Find<CustVc>(shipment_.CustCode);
  const Record<OrderVc> order_ = Find<OrderVc>(shipment_.OrderNr);
  ItemsOfDocument items_;
};

} // namespace

// The caller owns the result but must keep the delivery alive until the document has been printed.
DocPointer DeliveryDocument(int type, const ShipVc &shipment) {
  return std::make_unique<DeliveryValues>(type, shipment);
}

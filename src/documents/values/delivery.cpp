// The fields of delivery notes, picking lists and the labels of a delivery. A delivery has no prices: they are those of
// the rows of its order.
#include "blocks/PickingFormBlock.h"
#include "blocks/RecipePrintBlock.h"
#include "blocks/ShipLabelFormBlock.h"
#include "blocks/ShipmentForm2Block.h"
#include "blocks/ShipmentFormBlock.h"
#include "documents/types.h"
#include "documents/values/barcodes.h"
#include "documents/values/documents.h"
#include "documents/values/sales.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "ledger/stock/deliveryvalue.h"
#include "ledger/stock/recipes.h"
#include "registers/OrderVc.h"
#include "registers/ShipVc.h"
#include "texts/PrintJobs.h"

namespace {

BlockNumber FormsOf(int type, const ShipVc &shipment) {
  switch (type) {
  case DocType::deliveryNote: return shipment.OKFlag ? ShipmentFormBlock::number : PickingFormBlock::number;
  case DocType::pickingList: return PickingFormBlock::number;
  case DocType::deliveryCopy: return ShipmentForm2Block::number;
  default: return ShipLabelFormBlock::number;
  }
}

struct DeliveryRow : ShipVc::Row {
  m4val shown; // the quantity that is printed: none for an item whose components follow
  bool isComponent = false;
};

bool ShowsComponents(int type) {
  const auto &alone = Settings<RecipePrintBlock>();
  return (type == DocType::deliveryNote && !alone.OnDelivery) || (type == DocType::pickingList && !alone.OnPicking);
}

std::vector<DeliveryRow> ExpandShipmentRecipes(int type, const ShipVc &shipment) {
  std::vector<DeliveryRow> rows;
  for (const ShipVc::Row &row : RowsOf(shipment)) {
    std::vector<Component> components;
    if (ShowsComponents(type)) components = ComponentsOf(row.ItemCode, row.Recipe, row.Qty);
    rows.push_back({row, components.empty() ? row.Qty : m4val::blank()});
    for (const Component &component : components) {
      ShipVc::Row part{.OrdRow = -1, .ItemCode = component.item, .Qty = component.quantity, .Location = row.Location};
      part.Spec = component.text;
      part.ToShipQty = part.UnitCost = m4val::blank();
      rows.push_back({part, component.quantity, true});
    }
  }
  return rows;
}

class DeliveryValues final : public DocValues {
public:
  DeliveryValues(int kind, const ShipVc &shipment) : shipment_(shipment), rows_(ExpandShipmentRecipes(kind, shipment)) {
    const bool isLabel = kind == DocType::deliveryLabel;
    type = kind;
    entitle(isLabel ? texts::PrintJobs::StockDocument : texts::PrintJobs::Delivery, shipment.SerNr);
    form = {.block = FormsOf(kind, shipment), .series = ShipVc::number, .serial = shipment.SerNr};
    if (!isLabel) form.language = shipment.LangCode, form.secondLanguage = shipment.DelMode;
    rowCount = static_cast<int>(rows_.size());
    recipient = RecipientOf(*customer_);
    if (isLabel) labels = {this};
  }

  DocValue row(int code, int index) const override {
    const DeliveryRow &row = RowOrEmpty(rows_, index);
    const ItemVc &item = *items_[row.ItemCode];
    const OrderVc::Row *ordered = orderRowOf(row);
    const auto isBought = [&] { return bool(DefaultItemSupplierRecord(row.ItemCode)); };
    switch (code) {
    case 8:
    case 9: return std::string(row.isComponent ? CheckMarkText : "").append(ItemCodeValue(code, row.ItemCode).text());
    case 14: return row.Spec;
    case 15: return ordered ? ordered->Price : m4val::blank();
    case 16: return {ordered ? ordered->vRebate : m4val::blank(), ftDec1};
    case 23: return vatOf(row);
    case 42: return row.UnitCost;
    case 43: return row.SerialNr;
    case 44: return {row.shown, ftDec3};
    case 45: return {row.ToShipQty, ftDec3};
    case 46: return When(row.ToShipQty > row.Qty, {row.ToShipQty - row.Qty, ftDec3});
    case 47: return item.InvCode;
    case 49: return valueOf(row);
    case 51: return When(isBought(), row.ItemCode);
    case 52: return When(isBought(), row.Spec);
    case 53: return When(isBought(), row.shown);
    case 141: return When(!row.shown.isBlank(), UnitText(item.Unit, order_->LangCode));
    case 336: return When(!row.ToShipQty.isBlank(), UnitText(item.Unit, order_->LangCode));
    case 345: return Times(row.Qty, row.UnitCost);
    case 377: return row.Location;
    case 383: return ordered && !row.Qty.isZero() ? ordered->Price + vatOnTop(row) / row.Qty : m4val::blank();
    case 384: return When(ordered, valueOf(row) + vatOnTop(row));
    default: return FirstKnown(ItemCodeValue(code, row.ItemCode), ItemValue(code, item, row.shown, order_->LangCode));
    }
  }

  DocValue head(const DocField &field) const override {
    const ShipVc &shipment = shipment_;
    const OrderVc &order = *order_;
    const DeliveryRow &first = RowOrEmpty(rows_, 0);
    const std::string_view lastLine = LastFilled({shipment.Addr1, shipment.Addr2, shipment.Addr3});
    const auto address = [&] { return shipment.OrdAddrFlag ? AddressOf(order) : AddressOf(shipment); };
    switch (field.code) {
    case 2: return AddressOf(shipment);
    case 40: return Lines({shipment.Addr1, shipment.Addr2, shipment.Addr3});
    case 41: return invoiceAddress();
    case 48: return shipment.Location;
    case 50: return address();
    case 69: return shipment.Comment;
    case 79: return shipment.CustCode;
    case 80: return customer_->Contact2;
    case 81: return When(bool(order_), PaymentTermsText(order.PayDeal, shipment.LangCode));
    case 82: return order.OurContact;
    case 83: return order.CustContact;
    case 84: return order.PlanDel;
    case 85: return shipment.DelMode;
    case 86: return DeliveryModeText(shipment.DelMode, shipment.LangCode);
    case 87: return order.SalesMan;
    case 89: return order.DelTerms;
    case 90: return DeliveryTermsText(order.DelTerms, shipment.LangCode);
    case 93: return customer_->Fax;
    case 94: return customer_->Phone;
    case 98: return shipment.WaybillNr;
    case 99: return shipment.ShipDate;
    case 100: return shipment.SerNr;
    case 101: return shipment.OrderNr;
    case 102: return LineOf(address(), 1);
    case 103: return LineOf(address(), 2);
    case 104: return LineOf(address(), 3);
    case 105: return LineOf(address(), 4);
    case 106: return order.OrdDate;
    case 107: return order.CustOrdNr;
    case 108: return order.Comment;
    case 109: return customer_->VATNr;
    case 110: return When(shipment.OrderNr != -1, OrderReference(shipment.OrderNr));
    case 111: return customer_->OrgNr;
    case 112: return When(shipment.NotifyFlag, "X");
    case 113: return When(shipment.NotifyFlag, OwnOr(shipment.Comment, customer_->Phone));
    case 114: return When(shipment.NotifyFlag, order.CustContact);
    case 115: return SplitLeadingDigits(lastLine).town;
    case 116: return lastLine;
    case 117: return SplitLeadingDigits(lastLine).postalCode;
    case 118: return Code39Text(first.SerialNr);
    case 121: return shipment.ExtraAddr0;
    case 122: return shipment.ExtraAddr1;
    case 123: return shipment.ExtraAddr2;
    case 124: return shipment.ExtraAddr3;
    case 125: return shipment.ExtraAddr4;
    case 126: return shipment.Labels;
    case 132: return DefaultSupplierOfItem(first.ItemCode)->Addr1;
    case 133: return DefaultSupplierOfItem(first.ItemCode)->Addr2;
    case 134: return DefaultSupplierOfItem(first.ItemCode)->Addr3;
    case 155: return shipment.Addr1;
    case 156: return shipment.Addr2;
    case 157: return shipment.Addr3;
    case 298: return LineOf(invoiceAddress(), TextToInt(field.parameter) - 1);
    case 344: return {shipment.ShipDate, ftLongDate};
    case 373: return items_[first.ItemCode]->Location;
    case 376: return AddressOf(order);
    case 389: return When(bool(order_), order.Total);
    default: return DocValue::unknown();
    }
  }

  DocValue total(const DocField &field) const override {
    using Row = DeliveryRow;
    switch (field.code) {
    case 74: return SumOf(rows_, [&](const Row &row) { return vatOf(row); });
    case 77: return totalAtOrderPrices();
    case 78: return AmountInWords(totalAtOrderPrices(), ftAmount);
    case 96: return shipment_.TotVolume;
    case 97: return shipment_.TotWeight;
    case 119: return SumOf(rows_, [&](const Row &row) { return row.shown * items_[row.ItemCode]->Weight; });
    case 120: return SumOf(rows_, [&](const Row &row) { return row.shown * items_[row.ItemCode]->Volume; });
    case 127: return SumOf(rows_, [&](const Row &row) { return valueOf(row); });
    case 346: return SumOf(rows_, [](const Row &row) { return row.Qty * row.UnitCost; });
    default: return DocValue::unknown();
    }
  }

private:
  const OrderVc::Row *orderRowOf(const DeliveryRow &row) const {
    return row.OrdRow >= 0 && row.OrdRow < std::ssize(order_.rows()) ? &order_.rows()[row.OrdRow] : nullptr;
  }

  m4val valueOf(const DeliveryRow &row) const {
    const OrderVc::Row *ordered = orderRowOf(row);
    return ordered && !row.Qty.isBlank() ? PriceOf(row.Qty, *ordered) : m4val::blank();
  }

  m4val vatOf(const DeliveryRow &row) const {
    const m4val value = valueOf(row);
    if (value.isBlank()) return value;
    return CalcDocumentRowVat(SalesRow::item, order_->SalesKind, orderRowOf(row)->VATCode, value, order_->InclVAT).vat;
  }
  m4val vatOnTop(const DeliveryRow &row) const { return order_->InclVAT ? m4val() : vatOf(row); }

  m4val totalAtOrderPrices() const {
    return order_ ? DeliveryValueAtOrderPrices(shipment_, *order_).total : m4val::blank();
  }

  DocValue invoiceAddress() const {
    return order_->InvCustCode.empty() ? AddressOf(*order_) : AddressOf(*Find<CustVc>(order_->InvCustCode));
  }

  const ShipVc &shipment_;
  const std::vector<DeliveryRow> rows_;
  const Record<CustVc> customer_ = Find<CustVc>(shipment_.CustCode);
  const Record<OrderVc> order_ = Find<OrderVc>(shipment_.OrderNr);
  ItemsOfDocument items_;
};

} // namespace

DocPointer DeliveryDocument(int type, const ShipVc &shipment) {
  return std::make_unique<DeliveryValues>(type, shipment);
}

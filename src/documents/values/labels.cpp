// The fields that the labels of customers, items and assets can print. A label is printed alone, or on a sheet with
// others.
#include "blocks/AssetLabelFormBlock.h"
#include "blocks/CustLabelFormBlock.h"
#include "blocks/CustomerFormBlock.h"
#include "blocks/ItemLabelFormBlock.h"
#include "documents/values/documents.h"
#include "documents/values/lookups.h"
#include "lists/documents.h"
#include "lists/form-fields.h"
#include "output/runs.h"
#include "registers/AssetVc.h"
#include "texts/PrintJobs.h"

namespace {

// `LabelValues::head` picks one of these `ValueOf` overloads by the type of its record, so a new
// kind of label needs an overload of its own. A code without a case gives `DocValue::unknown()`.
DocValue ValueOf(const CustVc &customer, int code) {
  switch (code) {
  case FormField::quantity: return currentRun.SerFrom; // the number of copies that the user has typed
  case FormField::customerCode: return customer.Code;
  case FormField::secondContact: return customer.Contact2;
  case FormField::town:
    // With the address lines "Main Street 5", "123 45 Town" and "", `LastFilled` takes "123 45
    // Town", and `SplitLeadingDigits` leaves "Town".
    return SplitLeadingDigits(LastFilled({customer.ShipAddr1, customer.ShipAddr2, customer.ShipAddr3})).town;
  case FormField::customerName: return customer.Name;
  case FormField::customerAddress1: return customer.Addr1;
  case FormField::customerAddress2: return customer.Addr2;
  case FormField::customerAddress3: return customer.Addr3;
  case FormField::deliveryAddress1: return customer.ShipAddr1;
  case FormField::deliveryAddress2: return customer.ShipAddr2;
  case FormField::deliveryAddress3: return customer.ShipAddr3;
  case FormField::contactOrInvoicingRemark: return customer.Contact;
  case FormField::fullNameAndAddress:
    return Lines({customer.Name, customer.Contact, customer.Addr1, customer.Addr2, customer.Addr3});
  default: return DocValue::unknown();
  }
}

DocValue ValueOf(const ItemVc &item, int code) {
  switch (code) {
  case FormField::description: return item.Name;
  case FormField::unit: return item.Unit;
  case FormField::secondItemText: return item.Text2;
  case FormField::objects: return item.Objects;
  case FormField::salesPrice: return item.Price;
  case FormField::itemGroup: return item.Group;
  case FormField::itemLocation: return item.Location;
  case FormField::itemInventoryCode: return item.InvCode;
  case FormField::priceDate: return item.PriceDate;
  // The item's code has several fields, as text and as bar codes. `ItemCodeValue` handles them and
  // returns unknown for the rest, so this switch needs no unknown case of its own.
  default: return ItemCodeValue(code, item.Code);
  }
}

DocValue ValueOf(const AssetVc &asset, int code) {
  switch (code) {
  case FormField::comment: return asset.Comment;
  // Here `secondContact` prints the asset's location, while on a customer label it prints
  // `Contact2`. What a field code prints depends on the kind of document.
  case FormField::secondContact: return asset.Location;
  case FormField::assetCode: return asset.Code;
  case FormField::assetPerson: return asset.EMCode;
  case FormField::assetClass: return asset.ATClass;
  case FormField::assetSerialNumber: return asset.SerialNr;
  case FormField::acquisitionDate: return asset.AcqDate;
  case FormField::assetName: return asset.Name;
  case FormField::assetValue: return asset.ListVal;
  case FormField::assetQuantity: return asset.Qty;
  case FormField::lastCounted: return asset.InventDate;
  default: return DocValue::unknown();
  }
}

template <class T> class LabelValues final : public DocValues {
public:
  LabelValues(int kind, const T &record, BlockNumber forms) : record_(record) {
    type = kind;
    entitle(texts::PrintJobs::Labels);
    form.block = forms;
    // A label document lists itself as its one label. The pointer stays right because the
    // functions below create the object on the heap and hand out its owner; a copied or moved
    // object would still point to the old one.
    labels = {this};
  }

  DocValue head(const DocField &field) const override { return ValueOf(*record_, field.code); }

private:
  const Record<T> record_;
};

} // namespace

DocPointer CustomerLabel(int type, const CustVc &customer) {
  // Both forms print the same customer fields. The type `DocType::customer` selects the customer
  // form, and any other type gets the label form.
  const BlockNumber forms = type == DocType::customer ? CustomerFormBlock::number : CustLabelFormBlock::number;
  return std::make_unique<LabelValues<CustVc>>(type, customer, forms);
}

DocPointer ItemLabel(const ItemVc &item) {
  return std::make_unique<LabelValues<ItemVc>>(DocType::itemLabels, item, ItemLabelFormBlock::number);
}

DocPointer AssetLabel(const AssetVc &asset) {
  return std::make_unique<LabelValues<AssetVc>>(DocType::assetLabels, asset, AssetLabelFormBlock::number);
}

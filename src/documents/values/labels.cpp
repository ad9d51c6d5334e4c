// The fields of the labels of customers, items and assets. Each can be printed by itself or as a cell of a sheet.
#include "blocks/AssetLabelFormBlock.h"
#include "blocks/CustLabelFormBlock.h"
#include "blocks/CustomerFormBlock.h"
#include "blocks/ItemLabelFormBlock.h"
#include "documents/types.h"
#include "documents/values/documents.h"
#include "documents/values/lookups.h"
#include "output/runs.h"
#include "registers/AssetVc.h"
#include "texts/PrintJobs.h"

namespace {

DocValue ValueOf(const CustVc &customer, int code) {
  switch (code) {
  case 13: return currentRun.SerFrom; // how many of it are printed
  case 79: return customer.Code;
  case 80: return customer.Contact2;
  case 115: return SplitLeadingDigits(LastFilled({customer.ShipAddr1, customer.ShipAddr2, customer.ShipAddr3})).town;
  case 128: return customer.Name;
  case 129: return customer.Addr1;
  case 130: return customer.Addr2;
  case 131: return customer.Addr3;
  case 132: return customer.ShipAddr1;
  case 133: return customer.ShipAddr2;
  case 134: return customer.ShipAddr3;
  case 135: return customer.Contact;
  default: return DocValue::unknown();
  }
}

DocValue ValueOf(const ItemVc &item, int code) {
  switch (code) {
  case 14: return item.Name;
  case 20: return item.Unit;
  case 31: return item.Text2;
  case 176: return item.Objects;
  case 186: return item.Price;
  case 212: return item.Group;
  case 213: return item.Location;
  case 214: return item.InvCode;
  case 215: return item.PriceDate;
  default: return ItemCodeValue(code, item.Code);
  }
}

DocValue ValueOf(const AssetVc &asset, int code) {
  switch (code) {
  case 69: return asset.Comment;
  case 80: return asset.Location;
  case 271: return asset.Code;
  case 272: return asset.EMCode;
  case 273: return asset.ATClass;
  case 274: return asset.SerialNr;
  case 275: return asset.AcqDate;
  case 276: return asset.Name;
  case 277: return asset.ListVal;
  case 278: return asset.Qty;
  case 279: return asset.InventDate;
  default: return DocValue::unknown();
  }
}

template <class T> class LabelValues final : public DocValues {
public:
  LabelValues(int kind, const T &record, BlockNumber forms) : record_(record) {
    type = kind;
    entitle(texts::PrintJobs::Labels);
    form.block = forms;
    labels = {this};
  }

  DocValue head(const DocField &field) const override { return ValueOf(*record_, field.code); }

private:
  const Record<T> record_;
};

} // namespace

DocPointer CustomerLabel(int type, const CustVc &customer) {
  const BlockNumber forms = type == DocType::customer ? CustomerFormBlock::number : CustLabelFormBlock::number;
  return std::make_unique<LabelValues<CustVc>>(type, customer, forms);
}

DocPointer ItemLabel(const ItemVc &item) {
  return std::make_unique<LabelValues<ItemVc>>(DocType::itemLabels, item, ItemLabelFormBlock::number);
}

DocPointer AssetLabel(const AssetVc &asset) {
  return std::make_unique<LabelValues<AssetVc>>(DocType::assetLabels, asset, AssetLabelFormBlock::number);
}

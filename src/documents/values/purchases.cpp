// The fields of purchase orders, of goods receipts, and of the label that each received unit gets.
#include "blocks/GoodsInFormBlock.h"
#include "blocks/GoodsInLabelBlock.h"
#include "blocks/PurchOrderFormBlock.h"
#include "blocks/SalesAccBlock.h"
#include "documents/types.h"
#include "documents/values/barcodes.h"
#include "documents/values/documents.h"
#include "documents/values/sales.h"
#include "ledger/money/vat.h"
#include "registers/GoodsInVc.h"
#include "registers/POVc.h"
#include "texts/PrintJobs.h"
#include "values/SalesKind.h"

namespace {

class PurchaseOrderValues final : public RecordValues<POVc> {
public:
  explicit PurchaseOrderValues(const POVc &order)
      : RecordValues(DocType::purchaseOrder, order, PurchOrderFormBlock::number, texts::PrintJobs::Order) {
    form.language = order.LangCode;
  }

  DocValue row(int code, int index) const override {
    const POVc::Row &row = rowAt(index);
    switch (code) {
    case 13: return {row.StockQty, ftDec3};
    case 14: return row.Comment;
    case 15: return {row.Price, ftDec23};
    case 16: return row.DiscPrc;
    case 18: return row.Sum;
    case 19: return row.VATCode;
    case 20: return UnitText(items_[row.ItemCode]->Unit, record_.LangCode);
    case 149: return Code39Text(row.VEItemCode);
    case 150: return row.VEItemCode;
    case 151: return {row.Qty, ftDec3};
    case 182: return Ean13Text(row.VEItemCode);
    case 347: return {row.PriceUnit, ftDec3};
    case 348: return {PriceForOne(row), ftDec23};
    default: return ItemCodeValue(code, row.ItemCode);
    }
  }

  DocValue head(const DocField &field) const override {
    const POVc &order = record_;
    switch (field.code) {
    case 2: return Lines({order.VEName, order.Addr1, order.Addr2, order.Addr3});
    case 3: return DeliveryAddressOf(order);
    case 69: return order.Comment;
    case 73: return order.NetSum;
    case 74: return order.VATSum;
    case 77: return order.Total;
    case 78: return AmountInWords(order.Total, ftAmount);
    case 81: return PaymentTermsText(order.PayTerm, order.LangCode);
    case 82: return order.OurContact;
    case 83: return order.VEContact;
    case 84: return order.PlanDel;
    case 85: return order.DelMode;
    case 86: return DeliveryModeText(order.DelMode, order.LangCode);
    case 88: return order.CurncyCode;
    case 89: return order.DelTerms;
    case 90: return DeliveryTermsText(order.DelTerms, order.LangCode);
    case 95: return Settings<InterestBlock>().InterestPrc;
    case 167: return Find<SupplierVc>(order.VECode)->Fax;
    case 178: return order.TransDate;
    case 179: return order.SerNr;
    case 180: return order.VECode;
    case 181: return Find<SupplierVc>(order.VECode)->CustNr;
    case 361: return AddressOf(*Find<CustVc>(order.DelCustCode));
    default: return DocValue::unknown();
    }
  }

private:
  ItemsOfDocument items_;
};

// ---- goods receipts -------------------------------------------------------------------------------------------------

m4val RowCost(const GoodsInVc::Row &row) { return Times(row.Qty, row.UnitCost); }

// The sales price of an item at home, whichever way the company keeps its prices.
m4val SalesPrice(const ItemVc &item, bool withVat) {
  const bool hasVat = Settings<SalesAccBlock>().InclVAT;
  if (item.Price.isBlank() || hasVat == withVat) return item.Price;
  const m4val vat = CalcVatAmount(GetItemVatCode(item.Code, SalesKind::domestic), item.Price, hasVat);
  return withVat ? item.Price + vat : item.Price - vat;
}

class GoodsReceiptValues : public RecordValues<GoodsInVc> {
public:
  explicit GoodsReceiptValues(const GoodsInVc &receipt)
      : RecordValues(DocType::goodsReceipt, receipt, GoodsInFormBlock::number, texts::PrintJobs::GoodsReceipt) {}

  DocValue row(int code, int index) const override {
    const GoodsInVc::Row &row = rowAt(index);
    const Record<ItemVc> &item = items_[row.ItemCode];
    switch (code) {
    case 13: return {row.Qty, ftDec3};
    case 14: return row.Spec;
    case 43: return row.SerialNr;
    case 47: return item->InvCode;
    case 51: return row.VEItemCode;
    case 118: return Code39Text(row.SerialNr);
    case 144: return row.UnitCost;
    case 185: return row.Price;
    case 188: return RowCost(row);
    case 189: return item->CostPrice;
    case 190: return SalesPrice(*item, false);
    case 191: return row.AddOn1;
    case 372: return When(bool(item), {SalesPrice(*item, false) / row.UnitCost * 100 - 100, ftSignPercent});
    case 373: return item->Location;
    case 394: return SalesPrice(*item, true);
    default: return ItemCodeValue(code, row.ItemCode);
    }
  }

  DocValue head(const DocField &field) const override {
    const GoodsInVc &receipt = record_;
    switch (field.code) {
    case 2: return supplierAddress();
    case 48: return receipt.Location;
    case 69:
    case 160: return receipt.Comment;
    case 72:
    case 210: return receipt.SerNr;
    case 88: return receipt.CurncyCode;
    case 172: return {receipt.ExchRate, ftDec4};
    case 203: return receipt.Total;
    case 205: return receipt.PONr;
    case 206: return receipt.RegDate;
    case 207: return receipt.VECode;
    case 208: return receipt.VEName;
    case 209: return receipt.TransDate;
    case 211: return receipt.TotQty;
    default: return DocValue::unknown();
    }
  }

private:
  DocValue supplierAddress() const {
    const auto supplier = Find<SupplierVc>(record_.VECode);
    return Lines({Str<20>(supplier->Addr1), Str<20>(supplier->Addr2), Str<20>(supplier->Addr3)});
  }

  ItemsOfDocument items_;
};

// The receipt as if it had only one of its rows.
class GoodsReceiptLabelValues final : public GoodsReceiptValues {
public:
  GoodsReceiptLabelValues(const GoodsInVc &receipt, int row) : GoodsReceiptValues(receipt), row_(row) {
    type = DocType::goodsReceiptLabel;
    entitle(texts::PrintJobs::StockDocument, receipt.SerNr);
    form.block = GoodsInLabelBlock::number;
    labels = {this};
  }

  DocValue row(int code, int) const override {
    return code == 185 ? DocValue(rowAt(row_).UnitCost) : GoodsReceiptValues::row(code, row_);
  }

private:
  const int row_;
};

} // namespace

DocPointer PurchaseOrderDocument(const POVc &order) { return std::make_unique<PurchaseOrderValues>(order); }
DocPointer GoodsReceiptDocument(const GoodsInVc &receipt) { return std::make_unique<GoodsReceiptValues>(receipt); }
DocPointer GoodsReceiptLabel(const GoodsInVc &receipt, int row) {
  return std::make_unique<GoodsReceiptLabelValues>(receipt, row);
}

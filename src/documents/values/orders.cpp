// The fields of quotations, orders, contracts and work orders.
#include "blocks/ContractClassBlock.h"
#include "blocks/ContractFormBlock.h"
#include "blocks/OrderForm2Block.h"
#include "blocks/OrderFormBlock.h"
#include "blocks/QuotationFormBlock.h"
#include "documents/types.h"
#include "documents/values/barcodes.h"
#include "documents/values/documents.h"
#include "documents/values/sales.h"
#include "registers/ContractVc.h"
#include "registers/OrderClassVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"
#include "registers/QTVc.h"
#include "registers/WorkOrderVc.h"
#include "texts/Contracts.h"
#include "texts/PrintJobs.h"

namespace {

class QuotationValues final : public SalesValues<QTVc> {
public:
  explicit QuotationValues(const QTVc &quotation)
      : SalesValues(DocType::quotation, quotation, QuotationFormBlock::number, texts::PrintJobs::Quotation) {}

  DocValue row(int code, int index) const override {
    const Row &row = rowAt(index);
    switch (code) {
    case 20: return UnitText(OwnOr(row.Unit, itemOf(row).Unit), record_.LangCode);
    case 37: return M4ValRound(row.Sum, 0);
    default: return salesRow(code, row);
    }
  }

  DocValue head(const DocField &field) const override {
    const QTVc &quotation = record_;
    switch (field.code) {
    case 3: return DeliveryAddressOf(quotation);
    case 68: return quotation.InquiryNr;
    case 69: return quotation.Comment;
    case 70: return Find<ProjectVc>(quotation.PRCode)->Name;
    case 71: return quotation.TransDate;
    case 72: return quotation.SerNr;
    case 75: return quotation.NetSum - quotation.VATSum;
    case 76: return M4ValRound(quotation.NetSum - quotation.VATSum, 0);
    case 84: return quotation.PlanDel;
    case 91: return quotation.ValidDate;
    case 93: return OwnOr(quotation.Fax, customer_->Fax);
    case 94: return OwnOr(quotation.Phone, customer_->Phone);
    case 96: return sumOfItems(&ItemVc::Weight); // these two are the other way round than on all other papers
    case 97: return sumOfItems(&ItemVc::Volume);
    default: return FirstKnown(salesHead(field.code), salesSums(field.code));
    }
  }
};

// An order also tells where its items are bought, so that it can serve as a basis for purchasing.
class OrderValues final : public SalesValues<OrderVc> {
public:
  OrderValues(int kind, const OrderVc &order)
      : SalesValues(kind, order, kind == DocType::order ? OrderFormBlock::number : OrderForm2Block::number,
                    texts::PrintJobs::Order) {}

  DocValue row(int code, int index) const override {
    const Row &row = rowAt(index);
    const ItemVc &item = itemOf(row);
    const m4val left = row.Quant.isBlank() ? row.Quant : row.Quant - row.ShipQty;
    const auto offer = [&] { return DefaultItemSupplierRecord(row.ArtCode); };
    switch (code) {
    case 37: return row.Sum;
    case 43: return row.SerialNr;
    case 47: return item.InvCode;
    case 48: return item.Location;
    case 51: return When(bool(offer()), row.ArtCode);
    case 53: return When(bool(offer()), {row.Quant, ftDec3});
    case 138: return offer()->VEItemCode;
    case 139: return When(bool(offer()), offer()->PurchPrice);
    case 140: return When(bool(offer()), row.vRebate);
    case 141: return When(bool(offer()), UnitText(item.Unit, record_.LangCode));
    case 142: return When(row.ArtCode.empty() || offer(), row.Spec);
    case 143: return offer()->Description;
    case 144: return row.RowCost;
    case 145: return {left, ftDec3};
    case 146: return {Times(left, item.Weight), ftDec3};
    case 147: return item.CostPrice;
    case 148: return Times(row.Quant, item.CostPrice);
    default: return salesRow(code, row);
    }
  }

  DocValue head(const DocField &field) const override {
    const OrderVc &order = record_;
    const std::string_view lastLine = LastFilled({order.DelAddr1, order.DelAddr2, order.DelAddr3});
    const auto supplier = [&] { return DefaultSupplierOfItem(rowAt(0).ArtCode); };
    switch (field.code) {
    case 3: return DeliveryAddressOf(order);
    case 84: return order.PlanDel;
    case 93: return OwnOr(order.Fax, customer_->Fax);
    case 94: return OwnOr(order.Phone, customer_->Phone);
    case 107: return order.CustOrdNr;
    case 109: return OwnOr(order.VATNr, customer_->VATNr);
    case 110: return When(order.SerNr != -1, OrderReference(order.SerNr));
    case 111: return customer_->OrgNr;
    case 115: return SplitLeadingDigits(lastLine).town;
    case 116: return lastLine;
    case 136: return order.DelAddr0.empty() ? AddressOf(order) : DeliveryAddressOf(order);
    case 137: return AddressOf(*supplier());
    case 152: return order.OrdDate;
    case 153: return order.SerNr;
    case 155: return order.Addr1;
    case 156: return order.Addr2;
    case 157: return order.Addr3;
    case 158: return order.OrdSelCode;
    case 159: return Find<OrderClassVc>(order.OrdSelCode)->Name;
    case 160: return order.Comment;
    case 161: return supplier()->PayTerm;
    case 162: return When(bool(supplier()), PaymentTermsText(supplier()->PayTerm, order.LangCode));
    case 163: return supplier()->DelTerms;
    case 164: return DeliveryTermsText(supplier()->DelTerms, supplier()->LangCode);
    case 165: return supplier()->Contact;
    case 166: return supplier()->Email;
    case 167: return supplier()->Fax;
    case 168: return supplier()->Phone;
    case 169: return SumOf(RowsOf(order), &Row::Margin);
    case 170: return SumOf(RowsOf(order), [](const Row &row) { return row.Quant * row.RowCost; });
    case 171: return sumOfItems(&ItemVc::CostPrice);
    case 177: return ObjectNamesText(order.Objects);
    default: return FirstKnown(salesHead(field.code), salesSums(field.code));
    }
  }
};

class ContractValues final : public SalesValues<ContractVc> {
public:
  explicit ContractValues(const ContractVc &contract)
      : SalesValues(DocType::contract, contract, ContractFormBlock::number, texts::Contracts::Document) {
    form.language = {};
  }

  DocValue row(int code, int index) const override {
    const Row &row = rowAt(index);
    switch (code) {
    case 12: return itemOf(row).Group;
    case 16: return {row.vRebate, ftDec1};
    case 20: return itemOf(row).Unit;
    case 186: return row.RowCost;
    case 347: return row.Recipe;
    default: return salesRow(code, row);
    }
  }

  DocValue head(const DocField &field) const override {
    using namespace texts::Documents;
    const ContractVc &contract = record_;
    switch (field.code) {
    case 4: return ShipAddressOf(contract);
    case 5: return contract.ShipAddr0.empty() ? AddressOf(contract) : ShipAddressOf(contract);
    case 48: return contract.Location;
    case 72: return contract.SerNr;
    case 109: return OwnOr(contract.VATNr, customer_->VATNr);
    case 130: return contract.Addr1;
    case 131: return contract.Addr2;
    case 160: return contract.Comment;
    case 172: return contract.ExchRate;
    case 268: return contract.StartDate;
    case 279: return contract.EndDate;
    case 287: return contract.Addr3;
    case 362: return contract.LastInvDate;
    case 363: return contract.TransDate;
    case 364: return className();
    case 365: return GetLangText(contract.PerInDays ? Days : Months);
    case 366: return contract.PerLength;
    case 367: return GetLangText(contract.InvAfter ? AfterThePeriod : BeforeThePeriod);
    case 368: return contract.InvOffset;
    default: return FirstKnown(salesHead(field.code), invoiceSums(field.code));
    }
  }

private:
  DocValue className() const {
    const ContractClassBlock *found = FindSettings(&ContractClassBlock::Code, record_.SelCode);
    return found ? DocValue(found->Name) : DocValue();
  }
};

class WorkOrderValues final : public RecordValues<WorkOrderVc> {
public:
  explicit WorkOrderValues(const WorkOrderVc &order)
      : RecordValues(DocType::workOrder, order, 0, texts::Contracts::Document) {
    form.form = order.Form;
  }

  DocValue row(int code, int index) const override {
    const WorkOrderVc::Row &row = rowAt(index);
    switch (code) {
    case 231: return {row.DoneQty, ftDec3};
    case 256: return row.StartDate;
    case 262: return {row.PlanQty, ftDec3};
    case 263: return row.Spec;
    case 334: return row.RowNr;
    case 381: return row.EndDate;
    default: return DocValue::unknown();
    }
  }

  DocValue head(const DocField &field) const override {
    switch (field.code) {
    case 69: return record_.Comment;
    case 72: return record_.SerNr;
    case 292: return record_.CustCode;
    case 293: return record_.CustName;
    case 350: return record_.EMCode;
    case 378: return record_.OrderNr;
    case 379: return record_.Subject;
    case 380: return record_.TransDate;
    default: return DocValue::unknown();
    }
  }
};

} // namespace

DocPointer QuotationDocument(const QTVc &quotation) { return std::make_unique<QuotationValues>(quotation); }
DocPointer OrderDocument(int type, const OrderVc &order) { return std::make_unique<OrderValues>(type, order); }
DocPointer ContractDocument(const ContractVc &contract) { return std::make_unique<ContractValues>(contract); }
DocPointer WorkOrderDocument(const WorkOrderVc &order) { return std::make_unique<WorkOrderValues>(order); }

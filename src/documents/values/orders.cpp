// The fields that quotations, orders, contracts and work orders can print.
#include "blocks/ContractClassBlock.h"
#include "blocks/ContractFormBlock.h"
#include "blocks/OrderForm2Block.h"
#include "blocks/OrderFormBlock.h"
#include "blocks/QuotationFormBlock.h"
#include "documents/values/barcodes.h"
#include "documents/values/documents.h"
#include "documents/values/sales.h"
#include "lists/documents.h"
#include "lists/form-fields.h"
#include "modules/sales/deliveryaddresses.h"
#include "registers/ContractVc.h"
#include "registers/OrderClassVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"
#include "registers/QTVc.h"
#include "registers/WorkOrderVc.h"
#include "texts/Contracts.h"
#include "texts/PrintJobs.h"

namespace {

// Each method first handles the fields that a quotation prints in its own way, and passes the
// other codes to `salesRow`, `salesHead` or `salesSums` of the base class. A case added here
// therefore takes precedence over what the base class does with that code.
class QuotationValues final : public SalesValues<QTVc> {
public:
  explicit QuotationValues(const QTVc &quotation)
      : SalesValues(DocType::quotation, quotation, QuotationFormBlock::number, texts::PrintJobs::Quotation) {}

  DocValue row(int code, int index) const override {
    const Row &row = rowAt(index);
    switch (code) {
    // The unit typed in the row goes before the unit of the item. `UnitText` returns the code
    // itself if it finds no name, so a row with an unregistered unit "crate" prints "crate".
    case FormField::unit: return UnitText(OwnOr(row.Unit, itemOf(row).Unit), record_.LangCode);
    case FormField::rowSumRounded: return M4ValRound(row.Sum, 0);
    default: return salesRow(code, row);
    }
  }

  DocValue head(const DocField &field) const override {
    const QTVc &quotation = record_;
    switch (field.code) {
    case FormField::deliveryNameAndAddress: return DeliveryAddressOf(quotation);
    case FormField::customerInquiry: return quotation.InquiryNr;
    case FormField::comment: return quotation.Comment;
    case FormField::projectName: return Find<ProjectVc>(quotation.PRCode)->Name;
    case FormField::quotationDate: return quotation.TransDate;
    case FormField::documentNumber: return quotation.SerNr;
    case FormField::plannedDelivery: return quotation.PlanDel;
    case FormField::quotationValidTo: return quotation.ValidDate;
    // The number on the quotation itself goes first; the customer's number is used only if that
    // one is empty. The telephone works the same way.
    case FormField::fax: return OwnOr(quotation.Fax, customer_->Fax);
    case FormField::telephone: return OwnOr(quotation.Phone, customer_->Phone);
    default: return salesHead(field.code);
    }
  }

  DocValue total(const DocField &field) const override {
    switch (field.code) {
    case FormField::sumLessVAT: return net();
    case FormField::sumLessVATRounded: return M4ValRound(net(), 0);
    // Quotations print the weight as `totalVolume`, and the volume as `totalWeight`. This is no mistake: the form
    // designer names these fields "Total volume (quotations: weight)" and "Total weight (quotations: volume)".
    case FormField::totalVolume: return sumOfItems(&ItemVc::Weight);
    case FormField::totalWeight: return sumOfItems(&ItemVc::Volume);
    default: return salesSums(field.code);
    }
  }
};

// An order can also print data of the supplier of each item, such as his item code and price. So the form can be used
// for purchasing.
class OrderValues final : public SalesValues<OrderVc> {
public:
  // `kind` selects the form as well as the document type: `DocType::order` has the first order
  // form, and any other kind has the second.
  OrderValues(int kind, const OrderVc &order)
      : SalesValues(kind, order, kind == DocType::order ? OrderFormBlock::number : OrderForm2Block::number,
                    texts::PrintJobs::Order) {}

  DocValue row(int code, int index) const override {
    const Row &row = rowAt(index);
    const ItemVc &item = itemOf(row);
    // A row without a quantity, such as a row with only a text, keeps a blank remainder, and
    // `Times` then leaves its weight blank too. With 10 ordered and 4 shipped, 6 are left; at a
    // weight of 2.5 for each, the weight left to deliver is 15.
    const m4val left = row.Quant.isBlank() ? row.Quant : row.Quant - row.ShipQty;
    // A lambda, so that fields that need no supplier do not cause a lookup. Each call searches
    // again. If the item has no default supplier, the record converts to false but its fields are
    // still read, as in `supplierItemCode`, so they have to be readable in an empty record.
    const auto offer = [&] { return DefaultItemSupplierRecord(row.ArtCode); };
    switch (code) {
    case FormField::rowSumRounded: return row.Sum;
    case FormField::serialNumber: return row.SerialNr;
    case FormField::inventoryCode: return item.InvCode;
    case FormField::location: return item.Location;
    case FormField::itemWithDefaultSupplier: return When(bool(offer()), row.ArtCode);
    case FormField::quantityWithDefaultSupplier: return When(bool(offer()), {row.Quant, ftDec3});
    case FormField::supplierItemCode: return offer()->VEItemCode;
    case FormField::supplierPrice: return When(bool(offer()), offer()->PurchPrice);
    // The discount comes from the order's own row, while `supplierPrice` comes from the supplier's
    // record for the item.
    case FormField::discountWithSupplier: return When(bool(offer()), row.vRebate);
    case FormField::unitWithSupplier: return When(bool(offer()), UnitText(item.Unit, record_.LangCode));
    // The condition also holds for rows without an item code. Without that part, rows that have
    // only a text would be treated like items that lack a default supplier.
    case FormField::descriptionWithSupplier: return When(row.ArtCode.empty() || offer(), row.Spec);
    case FormField::supplierItemText: return offer()->Description;
    case FormField::rowUnitCost: return row.RowCost;
    case FormField::quantityLeftToDeliver: return {left, ftDec3};
    case FormField::weightLeftToDeliver: return {Times(left, item.Weight), ftDec3};
    // This cost and `rowCostPrice` come from the item register, while `rowUnitCost` is the cost
    // stored in the order row. The two can differ if the item's cost price is changed after the
    // order was entered.
    case FormField::unitCostPrice: return item.CostPrice;
    case FormField::rowCostPrice: return Times(row.Quant, item.CostPrice);
    default: return salesRow(code, row);
    }
  }

  DocValue head(const DocField &field) const override {
    const OrderVc &order = record_;
    // Looks at the delivery address only, not at the customer's own address. For the lines "Main
    // Street 5", "123 45 Town" and "", `lastAddressLine` prints "123 45 Town" and `town` prints
    // "Town". If all three are empty, both are empty.
    const std::string_view lastLine = LastFilled({order.DelAddr1, order.DelAddr2, order.DelAddr3});
    // The head can show one supplier, and it is the default supplier of the item in the first row.
    // Items of other suppliers in later rows have no influence on it. As a lambda, it searches
    // only for the fields that need it.
    const auto supplier = [&] { return DefaultSupplierOfItem(rowAt(0).ArtCode); };
    switch (field.code) {
    case FormField::deliveryNameAndAddress: return DeliveryAddressOf(order);
    case FormField::plannedDelivery: return order.PlanDel;
    case FormField::fax: return OwnOr(order.Fax, customer_->Fax);
    case FormField::telephone: return OwnOr(order.Phone, customer_->Phone);
    case FormField::customerOrderNumber: return order.CustOrdNr;
    case FormField::customerVATNumber: return OwnOr(order.VATNr, customer_->VATNr);
    case FormField::orderReference: return When(order.SerNr != -1, OrderReference(order.SerNr));
    case FormField::customerRegistrationNumber: return customer_->OrgNr;
    case FormField::town: return SplitLeadingDigits(lastLine).town;
    case FormField::lastAddressLine: return lastLine;
    case FormField::deliveryLinesElseAddress:
      return HasDeliveryAddress(order) ? DeliveryAddressOf(order) : AddressOf(order);
    case FormField::supplierNameAndAddress: return AddressOf(*supplier());
    case FormField::date: return order.OrdDate;
    case FormField::number: return order.SerNr;
    case FormField::address1: return order.Addr1;
    case FormField::address2: return order.Addr2;
    case FormField::address3: return order.Addr3;
    case FormField::orderClassCode: return order.OrdSelCode;
    case FormField::orderClass: return Find<OrderClassVc>(order.OrdSelCode)->Name;
    case FormField::text: return order.Comment;
    case FormField::supplierPaymentTermsCode: return supplier()->PayTerm;
    case FormField::supplierPaymentTerms:
      // The check for a supplier is needed because `PaymentTermsText` returns the text of the
      // first payment terms for an unknown code. Without it, an order without a supplier would
      // print terms that nobody has agreed on. Delivery terms need no such check, as an unknown
      // code gives an empty text there.
      return When(bool(supplier()), PaymentTermsText(supplier()->PayTerm, order.LangCode));
    case FormField::supplierDeliveryTermsCode: return supplier()->DelTerms;
    case FormField::supplierDeliveryTerms: return DeliveryTermsText(supplier()->DelTerms, supplier()->LangCode);
    case FormField::supplierContact: return supplier()->Contact;
    case FormField::supplierEmail: return supplier()->Email;
    case FormField::supplierFax: return supplier()->Fax;
    case FormField::supplierTelephone: return supplier()->Phone;
    case FormField::objectNames: return ObjectNamesText(order.Objects);
    default: return salesHead(field.code);
    }
  }

  DocValue total(const DocField &field) const override {
    const auto rows = RowsOf(record_);
    switch (field.code) {
    case FormField::sumOfMargins: return SumOf(rows, &Row::Margin);
    // Uses the costs stored in the rows: 3 units at 20 and 2 units at 5 give 70. `sumOfCostPrices`
    // below works with the cost prices of the item register instead.
    case FormField::sumOfRowCosts: return SumOf(rows, [](const Row &row) { return row.Quant * row.RowCost; });
    case FormField::sumOfCostPrices: return sumOfItems(&ItemVc::CostPrice);
    default: return salesSums(field.code);
    }
  }
};

// Contracts share the row and head fields of the other sales documents, but take their sums from
// `invoiceSums` instead of `salesSums`. Several field codes stand for other data here than in
// orders, so check the cases below before moving one to a common place.
class ContractValues final : public SalesValues<ContractVc> {
public:
  explicit ContractValues(const ContractVc &contract)
      : SalesValues(DocType::contract, contract, ContractFormBlock::number, texts::Contracts::Document) {
    // Contracts leave the language of the form empty. This has to be done here, after the
    // constructor of the base class, so that it replaces whatever was set there.
    form.language = {};
  }

  DocValue row(int code, int index) const override {
    const Row &row = rowAt(index);
    switch (code) {
    case FormField::rowItemGroup: return itemOf(row).Group;
    case FormField::discountPercent: return {row.vRebate, ftDec1};
    // In a contract row, the sales price is held in `RowCost` and the unit of the price in
    // `Recipe`.
    case FormField::salesPrice: return row.RowCost;
    case FormField::priceUnit: return row.Recipe;
    default: return salesRow(code, row);
    }
  }

  DocValue head(const DocField &field) const override {
    using namespace texts::Documents;
    const ContractVc &contract = record_;
    switch (field.code) {
    case FormField::invoiceDeliveryAddress: return ShipAddressOf(contract);
    case FormField::deliveryElseOwnAddress:
      return HasDeliveryAddress(contract) ? ShipAddressOf(contract) : AddressOf(contract);
    case FormField::location: return contract.Location;
    case FormField::documentNumber: return contract.SerNr;
    case FormField::customerVATNumber: return OwnOr(contract.VATNr, customer_->VATNr);
    // The codes are one ahead of the record's lines: `Addr1` is printed as `customerAddress2` and
    // `Addr2` as `customerAddress3`. `Addr3` has the code `addressLine3`.
    case FormField::customerAddress2: return contract.Addr1;
    case FormField::customerAddress3: return contract.Addr2;
    case FormField::text: return contract.Comment;
    case FormField::exchangeRate: return contract.ExchRate;
    case FormField::startDate: return contract.StartDate;
    // For a contract, this code prints the end date. On an asset label, the same code is the date
    // of the last count.
    case FormField::lastCounted: return contract.EndDate;
    case FormField::addressLine3: return contract.Addr3;
    case FormField::lastInvoicedDate: return contract.LastInvDate;
    case FormField::contractDate: return contract.TransDate;
    case FormField::contractSelection: return className();
    // Belongs with `contractPeriodLength`: a length of 3 is printed with the word for months, or
    // with the word for days if `PerInDays` is set.
    case FormField::contractPeriodUnit: return GetLangText(contract.PerInDays ? Days : Months);
    case FormField::contractPeriodLength: return contract.PerLength;
    case FormField::contractInvoicingTime: return GetLangText(contract.InvAfter ? AfterThePeriod : BeforeThePeriod);
    case FormField::contractInvoicingDays: return contract.InvOffset;
    default: return salesHead(field.code);
    }
  }

  DocValue total(const DocField &field) const override { return invoiceSums(field.code); }

private:
  // The contract stores only the code of its class. If the settings have no class with that code,
  // the field stays empty.
  DocValue className() const {
    const ContractClassBlock *found = FindSettings(&ContractClassBlock::Code, record_.SelCode);
    return found ? DocValue(found->Name) : DocValue();
  }
};

// A work order is no sales document, so there is no base switch to fall back on: a row or head
// field without a case here is unknown.
class WorkOrderValues final : public RecordValues<WorkOrderVc> {
public:
  explicit WorkOrderValues(const WorkOrderVc &order)
      : RecordValues(DocType::workOrder, order, 0, texts::Contracts::Document) {
    // Work orders pass 0 as the form block, because each record names its own form.
    form.form = order.Form;
  }

  DocValue row(int code, int index) const override {
    const WorkOrderVc::Row &row = rowAt(index);
    switch (code) {
    // The row fields reuse codes that have combined names. Here they mean the quantity done, the
    // start date, the planned quantity, the text of the row and its number.
    case FormField::entryInterestOrAmount: return {row.DoneQty, ftDec3};
    case FormField::interestOrStartDate: return row.StartDate;
    case FormField::planAmount: return {row.PlanQty, ftDec3};
    case FormField::planTextOrInvoiceComment: return row.Spec;
    case FormField::invoicesOrRowNumber: return row.RowNr;
    case FormField::workOrderEndDate: return row.EndDate;
    default: return DocValue::unknown();
    }
  }

  DocValue head(const DocField &field) const override {
    switch (field.code) {
    case FormField::comment: return record_.Comment;
    case FormField::documentNumber: return record_.SerNr;
    case FormField::orderCustomerCode: return record_.CustCode;
    case FormField::orderCustomerName: return record_.CustName;
    case FormField::userCode: return record_.EMCode;
    case FormField::workOrderOrder: return record_.OrderNr;
    case FormField::workOrderSubject: return record_.Subject;
    case FormField::workOrderDate: return record_.TransDate;
    default: return DocValue::unknown();
    }
  }
};

} // namespace

DocPointer QuotationDocument(const QTVc &quotation) { return std::make_unique<QuotationValues>(quotation); }
DocPointer OrderDocument(int type, const OrderVc &order) { return std::make_unique<OrderValues>(type, order); }
DocPointer ContractDocument(const ContractVc &contract) { return std::make_unique<ContractValues>(contract); }
DocPointer WorkOrderDocument(const WorkOrderVc &order) { return std::make_unique<WorkOrderValues>(order); }

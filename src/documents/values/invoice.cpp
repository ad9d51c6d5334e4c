// The fields that invoices, cash invoices, credit notes, interest invoices and reminders can print.
#include "blocks/CashInvFormBlock.h"
#include "blocks/CompanyBlock.h"
#include "blocks/CreditNoteFormBlock.h"
#include "blocks/InterestFormBlock.h"
#include "blocks/InvoiceForm2Block.h"
#include "blocks/InvoiceForm3Block.h"
#include "blocks/InvoiceForm4Block.h"
#include "blocks/InvoiceFormBlock.h"
#include "blocks/ReminderFormBlock.h"
#include "documents/values/barcodes.h"
#include "documents/values/documents.h"
#include "documents/values/sales.h"
#include "ledger/money/cashdiscount.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "lists/documents.h"
#include "lists/form-fields.h"
#include "modules/sales/deliveryaddresses.h"
#include "modules/sales/invoices.h"
#include "modules/sales/openinvoices.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemGroupVc.h"
#include "registers/OpenInvVc.h"
#include "registers/OrderVc.h"
#include "registers/ShipVc.h"
#include "texts/PrintJobs.h"
#include "values/InvoiceKind.h"

namespace {

// Turns an invoice, or an open invoice that needs a reminder, into printable values that are
// fetched by field code. InvoiceValues builds on the common sales document: its constructor sums
// up the VAT lines and finds the order and its first delivery, and row(), head() and total() then
// answer the fields, passing unknown codes on to the sales base. ReminderValues stands alone,
// since a reminder prints no rows: it combines the open balance with the original invoice. FormsOf
// lets the copy types decide the form first, so a copy of a credit note uses the form for copies,
// and only then looks at the kind of invoice.
BlockNumber FormsOf(int type, const InvoiceVc &invoice) {
  switch (type) {
  case DocType::invoiceCopy: return InvoiceForm2Block::number;
  case DocType::invoiceCopy2: return InvoiceForm3Block::number;
  case DocType::invoiceCopy3: return InvoiceForm4Block::number;
  }
  switch (invoice.InvType) {
  case InvoiceKind::cash: return CashInvFormBlock::number;
  case InvoiceKind::credit: return CreditNoteFormBlock::number;
  case InvoiceKind::interest: return InterestFormBlock::number;
  default: return InvoiceFormBlock::number;
  }
}

// ---- cash discount --------------------------------------------------------------------------------------------------

bool OffersCashDiscount(const InvoiceVc &invoice) {
  // Only ordinary invoices offer a discount. A cash invoice or credit note may carry a percentage,
  // but it is ignored.
  return invoice.InvType == InvoiceKind::invoice && !invoice.CashDiscPrc.isZero();
}
// The inner call has two arguments and so reaches another overload, not this function again.
m4val LessCashDiscount(const InvoiceVc &invoice) { return LessCashDiscount(invoice, invoice.Total); }
tLongDate CashDiscountDate(const InvoiceVc &invoice) {
  // A value of -1 means that the discount lasts until the due date. Otherwise the days run from
  // the invoice date: 10 days from 1 March give 11 March.
  return invoice.CashDiscDays == -1 ? invoice.PayDate : DateAddDays(invoice.InvDate, invoice.CashDiscDays);
}

// ---- VAT ------------------------------------------------------------------------------------------------------------

struct VatLine {
  // In each line net plus vat is gross, whether or not the prices of the invoice include VAT. A
  // blank rate is printed as exempt by RateOrExempt.
  m4val rate, vat, net, gross;
};

// A blank amount, as in a row of text, gives an empty result without a calculation.
RowVat VatOf(const InvoiceVc &invoice, int rowKind, std::string_view code, const m4val &amount) {
  return amount.isBlank() ? RowVat() : CalcDocumentRowVat(rowKind, invoice.SalesKind, code, amount, invoice.InclVAT);
}

// One line for each VAT code that the invoice uses. Freight is included, so that the lines add up to the total.
std::vector<VatLine> VatLinesOf(const InvoiceVc &invoice) {
  VatTotals totals = NewVatTotals();
  const auto add = [&](int rowKind, std::string_view code, const m4val &amount) {
    // The VAT of the single row only decides whether the amount takes part. What is added up is
    // the amount itself, and the VAT is later calculated once from the sum for the code.
    if (!VatOf(invoice, rowKind, code, amount).vat.isBlank()) AddToVatTotals(totals, code, amount);
  };
  for (const InvoiceVc::Row &row : RowsOf(invoice)) add(row.RowKind, row.VATCode, row.Sum);
  // Freight has no row of its own, so it is added as an amount with its own VAT code.
  if (!invoice.FrPrice.isZero()) add(SalesRow::amount, invoice.FrVATCode, invoice.FrPrice);

  std::vector<VatLine> lines;
  // The index i walks through totals in step with the rows of the VAT settings, so both must have
  // the same order.
  for (std::size_t i = 0; const VATCodesBlock &code : SettingsRows<VATCodesBlock>()) {
    // The index is raised here, before the line can be skipped. If it were raised after the test
    // for a blank, the later codes would read the wrong sums.
    const m4val base = totals[i++].base;
    // A blank base means that the invoice does not use the code. A base of zero still gets a line.
    if (base.isBlank()) continue;
    // When the prices include VAT, the base is the gross amount: 125 at 25% gives vat 25 and net
    // 100. Otherwise a base of 100 gives vat 25 and net 100. Both print a gross of 125.
    const m4val vat = CalcVatAmount(code.VATCode, base, invoice.InclVAT), net = invoice.InclVAT ? base - vat : base;
    lines.push_back({code.NetPrc, vat, net, net + vat});
  }
  return lines;
}

// Tells a blank rate from a rate of zero: the blank prints the word for exempt, and zero prints as
// a rate.
DocValue RateOrExempt(const m4val &rate) {
  return rate.isBlank() ? DocValue(GetLangText(texts::Documents::Exempt)) : DocValue(rate);
}

// ---- the invoice ----------------------------------------------------------------------------------------------------

class InvoiceValues final : public SalesValues<InvoiceVc> {
public:
  InvoiceValues(int kind, const InvoiceVc &invoice)
      : SalesValues(kind, invoice, FormsOf(kind, invoice), texts::PrintJobs::Invoice) {
    // True for a draft and for an invoice that has been printed before. An approved invoice that
    // is printed for the first time gives false.
    withoutCopies = !invoice.OKFlag || invoice.PrintFlag;
    // Only the invoice itself is stamped, not the copy types: as a draft while OKFlag is off, and
    // as a copy when it is printed again. The first print after approval gets no stamp.
    if (kind == DocType::invoice && withoutCopies) stamp = invoice.OKFlag ? Stamp::copy : Stamp::draft;
    // Without an order both records stay empty, and the fields that test shipment_ or order_ fall
    // back to the invoice or the customer.
    if (invoice.OrderNr == -1) return;
    order_ = Find<OrderVc>(invoice.OrderNr);
    shipment_ = Find(ShipVc::By::OrderKey, invoice.OrderNr);
  }

  DocValue row(int code, int index) const override {
    const Row &row = rowAt(index);
    // These fields are answered before the row kind is checked, so they are printed for all kinds
    // of rows.
    switch (code) {
    case FormField::lineNumber: return index + 1;
    case FormField::rowObjectNames: return ObjectNamesText(row.Objects);
    case FormField::rowObjects: return row.Objects;
    }
    // In a row of this kind OrdRow holds the number of the credited invoice, not a row of an
    // order, and the description is made from it. With -1 there is no invoice to name.
    if (code == FormField::description && row.RowKind == SalesRow::credited)
      return When(row.OrdRow != -1, GetLangText(texts::Documents::CreditOfInvoice) += IntToText(row.OrdRow));
    return When(Shows(row.RowKind, code), itemRow(code, row));
  }

  DocValue head(const DocField &field) const override {
    const InvoiceVc &invoice = invoice_;
    const bool forAnother = !invoice.AltCustCode.empty(); // one customer ordered, and another one pays
    // The mode of the actual delivery goes before the one on the invoice. Both the code and its
    // text below use this choice.
    const Str<5> &deliveryMode = shipment_ ? shipment_->DelMode : invoice.DelMode;
    const Row &first = rowAt(0);
    switch (field.code) {
    // The address of the actual delivery comes first, while invoiceDeliveryAddress below always
    // uses the one stored on the invoice.
    case FormField::deliveryNameAndAddress: return shipment_ ? AddressOf(*shipment_) : ShipAddressOf(invoice);
    case FormField::invoiceDeliveryAddress: return ShipAddressOf(invoice);
    case FormField::deliveryElseOwnAddress: return deliveredTo();
    case FormField::deliveryOrOrderAddress: return forAnother ? AddressOf(*order_) : AddressOf(*shipment_);
    case FormField::orderDeliveryAddress: return DeliveryAddressOf(*order_);
    case FormField::location: return invoice.Location;
    case FormField::deliveryModeCode: return deliveryMode;
    case FormField::deliveryMode: return DeliveryModeText(deliveryMode, invoice.LangCode);
    // What is written on the invoice wins, and the customer record only fills the gap. The
    // telephone and the VAT number work the same way.
    case FormField::fax: return OwnOr(invoice.Fax, customer_->Fax);
    case FormField::telephone: return OwnOr(invoice.Phone, customer_->Phone);
    case FormField::latePaymentInterest: return When(invoice.InvType == InvoiceKind::invoice, invoice.IntRate);
    case FormField::deliveryDate: return shipment_->ShipDate;
    case FormField::orderDate: return order_->OrdDate;
    case FormField::customerOrderNumber: return order_->CustOrdNr;
    case FormField::customerVATNumber: return OwnOr(invoice.VATNr, customer_->VATNr);
    case FormField::orderReference: return When(invoice.OrderNr != -1, OrderReference(invoice.OrderNr));
    // The numbers are shifted by one, because Addr0 holds the name and counts as the first line.
    case FormField::customerAddress2: return invoice.Addr1;
    case FormField::customerAddress3: return invoice.Addr2;
    case FormField::date: return invoice.InvDate;
    case FormField::number: return invoice.SerNr;
    case FormField::supplierCodeOrDeliveryNumber: return When(bool(shipment_), shipment_->SerNr);
    case FormField::invoiceKind:
    case FormField::kindWord: return GetLangText(InvoiceKindText(invoice.InvType));
    case FormField::paymentReference: return invoice.RefStr;
    case FormField::dueDate: return invoice.PayDate;
    case FormField::cashDiscountDate: return When(OffersCashDiscount(invoice), CashDiscountDate(invoice));
    case FormField::entryBalance: return CustomerOpenBalance(invoice.CustCode).open;
    case FormField::invoiceComment:
    case FormField::secondInvoiceComment: return invoice.Comment;
    case FormField::customerObjects: return customer_->Objects;
    case FormField::documentDate: return invoice.TransDate;
    case FormField::orderNumber: return invoice.OrderNr;
    case FormField::addressLine3: return invoice.Addr3;
    case FormField::objectNamesOfDocument: return ObjectNamesText(invoice.Objects);
    case FormField::orderCustomerCode: return forAnother ? invoice.AltCustCode : invoice.CustCode;
    // If another customer pays, the name comes from buyer(), otherwise it is the first line of the
    // invoice address.
    case FormField::orderCustomerName: return forAnother ? buyer().text() : invoice.Addr0.view();
    // An invoice without a number, marked by -1, gets no line, as the reference is made from the
    // number.
    case FormField::ocrLine: return When(invoice.SerNr != -1, OcrLine(invoice.CustCode, invoice.SerNr));
    case FormField::creditedInvoice:
      // Only the first row is looked at. In these two kinds of rows OrdRow is the number of the
      // credited invoice.
      return When(first.RowKind == SalesRow::credited || first.RowKind == SalesRow::amount, first.OrdRow);
    case FormField::creditRowAmount: return When(first.RowKind == SalesRow::amount, first.RowCost);
    case FormField::orderPlannedDelivery: return order_->PlanDel;
    default: return salesHead(field.code);
    }
  }

  DocValue total(const DocField &field) const override {
    const InvoiceVc &invoice = invoice_;
    switch (field.code) {
    // The VAT columns all run over vatLines_ in the same order, so that their lines stand side by
    // side on the form.
    case FormField::vatLineRateOrExempt: return vatColumn([](const VatLine &line) { return RateOrExempt(line.rate); });
    case FormField::vatLineRate: return vatColumn(&VatLine::rate);
    case FormField::vatLineVAT: return vatColumn(&VatLine::vat);
    case FormField::vatLineNet: return vatColumn(&VatLine::net);
    case FormField::vatLineGross: return vatColumn(&VatLine::gross);
    case FormField::totalQuantity: return {sumOfItemRows(&Row::Quant), ftDec3};
    // The label is the parameter of the field, and it disappears together with the amount when no
    // row has a discount.
    case FormField::discountLabel: return When(!discountTotal().isZero(), field.parameter);
    case FormField::discountTotal: return When(!discountTotal().isZero(), discountTotal());
    case FormField::bankBarCode1: return bankBarCode(Settings<CompanyBlock>().BankAccount);
    // The total already contains the rounding, so it is taken off again: a total of 100 with a
    // rounding of -0.40 gives 100.40.
    case FormField::totalBeforeRounding: return invoice.Total - invoice.RoundOff;
    case FormField::totalWithCashDiscount: return When(OffersCashDiscount(invoice), LessCashDiscount(invoice));
    // The discount is the difference between the two totals, so the printed amounts always agree:
    // 1000 with 980 left to pay gives 20.
    case FormField::cashDiscount: return When(OffersCashDiscount(invoice), invoice.Total - LessCashDiscount(invoice));
    // The three sums use the same lines as the VAT columns, with freight included, so they match
    // what the columns print.
    case FormField::vatOfAllCodes: return SumOf(vatLines_, &VatLine::vat);
    case FormField::netOfAllCodes: return SumOf(vatLines_, &VatLine::net);
    case FormField::grossOfAllCodes: return SumOf(vatLines_, &VatLine::gross);
    case FormField::bankBarCode2: return bankBarCode(Settings<CompanyBlock>().PostGiro);
    case FormField::totalWholeUnits: return splitTotal().first;
    case FormField::totalCents: return splitTotal().second;
    default: return invoiceSums(field.code);
    }
  }

private:
  // Whether a field is printed in rows of this kind. Rows without an item print only some fields.
  static bool Shows(int rowKind, int code) {
    // A field missing from the list stays empty in rows of that kind. A new field for such rows
    // must be added here as well as in itemRow.
    const auto among = [code](std::initializer_list<int> codes) { return std::ranges::count(codes, code) > 0; };
    switch (rowKind) {
    case SalesRow::item: return true;
    case SalesRow::amount:
      return among({FormField::item, FormField::itemWithBlanks, FormField::rowItemGroup, FormField::quantity,
                    FormField::description, FormField::unitPrice, FormField::priceForOne, FormField::discountPercent,
                    FormField::rowSum, FormField::vatCode, FormField::vatRateOrExempt});
    case SalesRow::downPayment:
      return among({FormField::description, FormField::rowSum, FormField::vatCode, FormField::vatRateOrExempt});
    // Other kinds, such as rows of text, print nothing but their description. A new kind of row
    // lands here until it gets its own case.
    default: return code == FormField::description;
    }
  }

  DocValue itemRow(int code, const Row &row) const {
    const auto vat = [&] { return VatOf(invoice_, row.RowKind, row.VATCode, row.Sum); };
    const auto vatCode = GetVatCodeData(row.VATCode);
    switch (code) {
    case FormField::rowItemGroup:
    case FormField::itemGroupCode: return itemOf(row).Group;
    case FormField::discountPercent: return {row.vRebate, ftDec1};
    // This rate comes out of the calculation, which takes the sales kind of the invoice into
    // account. The next field takes the rate from the VAT code alone.
    case FormField::vatRateUsed: return vat().rate;
    case FormField::vatRateOrExempt:
      // A code that is not found counts as a blank rate and prints the word for exempt. A row
      // without a sum prints neither.
      return When(!row.Sum.isBlank(), RateOrExempt(vatCode ? vatCode->NetPrc : m4val::blank()));
    case FormField::rowVAT: return vat().vat;
    case FormField::rowSumWithVAT:
      return When(!row.Sum.isBlank(), AmountToPay(invoice_.SalesKind, row.VATCode, row.Sum, invoice_.InclVAT));
    case FormField::rowSumWithoutVAT:
      return When(!row.Sum.isBlank(), AmountLessVat(row.VATCode, row.Sum, invoice_.InclVAT));
    case FormField::itemGroupName: return Find<ItemGroupVc>(itemOf(row).Group)->Name;
    case FormField::serialNumber: return row.SerialNr;
    // Prices a quantity of 1 by the terms of the row, so that a price given for 100 units is
    // brought down to one.
    case FormField::netUnitPrice: return When(!row.Price.isBlank(), {PriceOf(1, row), ftDec23});
    default: return salesRow(code, row);
    }
  }

  // The name and address of the customer who has ordered, if another customer pays.
  DocValue buyer() const { return order_ ? AddressOf(*order_) : AddressOf(*Find<CustVc>(invoice_.AltCustCode)); }

  // The delivery address. If another customer pays, it begins with the name of the customer who has ordered.
  DocValue deliveredTo() const {
    const DocValue address = ShipAddressOf(invoice_);
    // When the customer pays for his own order, the address of the invoice stands in for a missing
    // delivery address.
    if (invoice_.AltCustCode.empty()) return HasDeliveryAddress(invoice_) ? address : AddressOf(invoice_);
    // Without a delivery address the goods go to the customer who ordered, not to the one who
    // pays.
    if (!HasDeliveryAddress(invoice_)) return buyer();
    // Puts the name of the buyer first and then the address lines that do not repeat it. Buyer "A"
    // with the address "A", "Street 1", "Town" gives three lines, not four.
    DocValue lines = Lines({buyer().text()});
    for (const std::string &line : address.lines())
      if (line != lines.text()) lines.add(line);
    return lines;
  }

  // std::invoke lets amountOf be a pointer to a member, such as &Row::Quant, or a function. Rows
  // of other kinds add nothing, so quantities in them cannot disturb the sum.
  template <class Amount> m4val sumOfItemRows(Amount amountOf) const {
    return SumOf(RowsOf(invoice_), [&](const Row &row) -> m4val {
      return row.RowKind == SalesRow::item ? std::invoke(amountOf, row) : m4val();
    });
  }

  m4val discountTotal() const {
    return sumOfItemRows([](const Row &row) {
      // Prices the row again without a discount and subtracts its real sum. 10 pieces at 20 make
      // 200, and a sum of 180 leaves a discount of 20. A row without a price has no such
      // comparison and adds nothing.
      return row.Price.isBlank() ? m4val() : M4ValMulDivDisc2(row.Quant, row.Price, row.PriceUnit, {}) - row.Sum;
    });
  }

  // Prints one value per VAT line below each other. As in sumOfItemRows, valueOf can be a member
  // pointer or a function.
  template <class Value> DocValue vatColumn(Value valueOf) const {
    DocValue column;
    for (const VatLine &line : vatLines_) column.add(DocValue(std::invoke(valueOf, line)).text());
    return column;
  }

  str255 bankBarCode(std::string_view account) const {
    return BankBarCode(account, invoice_.Total, invoice_.RefStr, invoice_.PayDate);
  }

  // The total in two parts, such as "1234" and "50": payment forms have separate boxes for whole units and cents.
  std::pair<std::string, std::string> splitTotal() const {
    const std::string text = M4ValToText(invoice_.Total, 2).str();
    // Shorter texts have no room for a separator and two decimals. Without the test, the
    // subtractions below would wrap around, since sizes are unsigned.
    if (text.size() < 3) return {};
    // Cuts by position from the end and drops the separator, whatever character it is: "1234.50"
    // has 7 characters, so the first 4 and the last 2 are kept.
    return {text.substr(0, text.size() - 3), text.substr(text.size() - 2)};
  }

  // Another name for the record of the base class, which is constructed earlier. It must stay
  // above vatLines_, whose initializer reads it.
  const InvoiceVc &invoice_ = record_;
  // Calculated once for the whole document, as columns and sums read it many times.
  const std::vector<VatLine> vatLines_ = VatLinesOf(invoice_);
  Record<OrderVc> order_;
  Record<ShipVc> shipment_; // the first delivery of the order
};

// ---- the reminder ---------------------------------------------------------------------------------------------------

class ReminderValues final : public DocValues {
public:
  // The open invoice is kept by reference and must outlive the document. The invoice itself is
  // looked up by its number.
  ReminderValues(const OpenInvVc &open, bool counts) : open_(open), invoice_(Find<InvoiceVc>(open.InvNr)) {
    type = DocType::reminder;
    entitle(texts::PrintJobs::Reminder, open.InvNr);
    form = {.block = ReminderFormBlock::number, .language = invoice_->LangCode};
    recipient = RecipientOf(*customer_);
    // Raises the number before any field is read, so that the reminder text and the printed count
    // agree. The constructor does not store the invoice; if counts is false, the number stays as
    // it was.
    if (counts) invoice_->ReminderNr = NextReminder(*invoice_);
  }

  DocValue head(const DocField &field) const override {
    const InvoiceVc &invoice = *invoice_;
    switch (field.code) {
    case FormField::nameAndAddress: return AddressOf(invoice);
    case FormField::deliveryNameAndAddress: return ShipAddressOf(invoice);
    // A reminder asks for what is still open, not for the original total of the invoice.
    case FormField::total: return open_.OpenVal;
    case FormField::customerCode: return open_.CustCode;
    case FormField::paymentTerms: return PaymentTermsText(invoice.PayDeal, invoice.LangCode);
    case FormField::ourContact: return invoice.OurContact;
    case FormField::customerContact: return invoice.CustContact;
    case FormField::latePaymentInterest: return open_.IntRate;
    case FormField::customerVATNumber: return OwnOr(invoice.VATNr, customer_->VATNr);
    case FormField::date: return invoice.InvDate;
    case FormField::number: return open_.InvNr;
    case FormField::reminderText: return ReminderText(invoice.ReminderNr);
    case FormField::invoiceAddressLines: return Lines({invoice.Addr1, invoice.Addr2, invoice.Addr3});
    case FormField::printDate: return Today();
    case FormField::reminderCount: return invoice.ReminderNr;
    case FormField::invoiceKind:
    case FormField::kindWord: return GetLangText(texts::Documents::Reminder);
    case FormField::paymentReference: return invoice.RefStr;
    case FormField::dueDate: return invoice.PayDate;
    case FormField::cashDiscountDate: return When(!invoice.CashDiscPrc.isZero(), CashDiscountDate(invoice));
    case FormField::invoiceName: return invoice.Addr0;
    case FormField::openAmountInHomeCurrency: return InHomeCurrency(openAtHome(), invoice.CurncyCode);
    case FormField::daysToDueDate: return {DateDiffDays(open_.DueDate, Today()), ftLong};
    case FormField::planTextOrInvoiceComment:
    case FormField::invoiceComment: return invoice.Comment;
    // Both amounts are in the home currency here, while toPayWithReminderFee adds them in the
    // currency of the invoice. At a rate of 10, an open 100 and a fee of 50 give 1050 here and 105
    // there.
    case FormField::totalWithReminderFee: return InHomeCurrency(openAtHome() + ReminderFeeAmount(), invoice.CurncyCode);
    case FormField::currency: return CurrencyOrHome(invoice.CurncyCode);
    case FormField::reminderFee: return fee();
    case FormField::toPayWithReminderFee: return open_.OpenVal + fee();
    default: return DocValue::unknown();
    }
  }

private:
  // The exchange rate of the invoice is used, not one of today, and fee() uses the same rate in
  // the other direction.
  m4val openAtHome() const { return MultiplyByRate(open_.OpenVal, invoice_->ExchRate); }
  m4val fee() const { return DivideByRate(ReminderFeeAmount(), invoice_->ExchRate); } // in the currency of the invoice

  const OpenInvVc &open_;
  Record<InvoiceVc> invoice_;
  // Reads open_, so it must be declared after it.
  const Record<CustVc> customer_ = Find<CustVc>(open_.CustCode);
};

} // namespace

// The same class serves all types and kinds of invoices; the type only affects the form, the stamp
// and what the sales base does with it.
DocPointer InvoiceDocument(int type, const InvoiceVc &invoice) {
  return std::make_unique<InvoiceValues>(type, invoice);
}
// The caller must keep the open invoice alive while the document is in use, because only a
// reference to it is held.
DocPointer ReminderDocument(const OpenInvVc &open, bool counts) {
  return std::make_unique<ReminderValues>(open, counts);
}

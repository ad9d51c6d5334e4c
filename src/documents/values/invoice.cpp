// The fields of invoices, cash invoices, credit notes and interest invoices, and of the reminder of one.
#include "blocks/CashInvFormBlock.h"
#include "blocks/CompanyBlock.h"
#include "blocks/CreditNoteFormBlock.h"
#include "blocks/InterestFormBlock.h"
#include "blocks/InvoiceForm2Block.h"
#include "blocks/InvoiceForm3Block.h"
#include "blocks/InvoiceForm4Block.h"
#include "blocks/InvoiceFormBlock.h"
#include "blocks/ReminderFormBlock.h"
#include "blocks/RoundOffBlock.h"
#include "documents/types.h"
#include "documents/values/barcodes.h"
#include "documents/values/documents.h"
#include "documents/values/sales.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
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
  return invoice.InvType == InvoiceKind::invoice && !invoice.CashDiscPrc.isBlank();
}
m4val LessCashDiscount(const InvoiceVc &invoice) { return M4ValDiv100(invoice.Total * (100 - invoice.CashDiscPrc)); }
m4val CashDiscount(const InvoiceVc &invoice) {
  return invoice.Total - M4ValRound(M4ValRound(LessCashDiscount(invoice), Settings<RoundOffBlock>().TotalRounding), 2);
}
tLongDate CashDiscountDate(const InvoiceVc &invoice) {
  return invoice.CashDiscDays == -1 ? invoice.PayDate : DateAddDays(invoice.InvDate, invoice.CashDiscDays);
}

// ---- VAT ------------------------------------------------------------------------------------------------------------

struct VatLine {
  m4val rate, vat, net, gross;
};

RowVat VatOf(const InvoiceVc &invoice, int rowKind, std::string_view code, const m4val &amount) {
  return amount.isBlank() ? RowVat() : CalcDocumentRowVat(rowKind, invoice.SalesKind, code, amount, invoice.InclVAT);
}

// One for each code that is used, the freight included, so that they add up to the invoice.
std::vector<VatLine> VatLinesOf(const InvoiceVc &invoice) {
  VatTotals totals = NewVatTotals();
  const auto add = [&](int rowKind, std::string_view code, const m4val &amount) {
    if (!VatOf(invoice, rowKind, code, amount).vat.isBlank()) AddToVatTotals(totals, code, amount);
  };
  for (const InvoiceVc::Row &row : RowsOf(invoice)) add(row.RowKind, row.VATCode, row.Sum);
  if (!invoice.FrPrice.isZero()) add(SalesRow::amount, invoice.FrVATCode, invoice.FrPrice);

  std::vector<VatLine> lines;
  for (std::size_t i = 0; const VATCodesBlock &code : SettingsRows<VATCodesBlock>()) {
    const m4val base = totals[i++].base;
    if (base.isBlank()) continue;
    const m4val vat = CalcVatAmount(code.VATCode, base, invoice.InclVAT), net = invoice.InclVAT ? base - vat : base;
    lines.push_back({code.NetPrc, vat, net, net + vat});
  }
  return lines;
}

DocValue RateOrExempt(const m4val &rate) {
  return rate.isBlank() ? DocValue(GetLangText(texts::Documents::Exempt)) : DocValue(rate);
}

// ---- the invoice ----------------------------------------------------------------------------------------------------

class InvoiceValues final : public SalesValues<InvoiceVc> {
public:
  InvoiceValues(int kind, const InvoiceVc &invoice)
      : SalesValues(kind, invoice, FormsOf(kind, invoice), texts::PrintJobs::Invoice) {
    withoutCopies = !invoice.OKFlag || invoice.PrintFlag;
    if (kind == DocType::invoice && withoutCopies) stamp = invoice.OKFlag ? Stamp::copy : Stamp::draft;
    if (invoice.OrderNr == -1) return;
    order_ = Find<OrderVc>(invoice.OrderNr);
    shipment_ = Find(ShipVc::By::OrderKey, invoice.OrderNr);
  }

  DocValue row(int code, int index) const override {
    const Row &row = rowAt(index);
    switch (code) {
    case 1: return index + 1;
    case 352: return ObjectNamesText(row.Objects);
    case 353: return row.Objects;
    }
    if (code == 14 && row.RowKind == SalesRow::credited)
      return When(row.OrdRow != -1, GetLangText(texts::Documents::CreditOfInvoice) += IntToText(row.OrdRow));
    return When(Shows(row.RowKind, code), itemRow(code, row));
  }

  DocValue head(const DocField &field) const override {
    const InvoiceVc &invoice = invoice_;
    const bool forAnother = !invoice.AltCustCode.empty(); // than the customer who ordered
    const Str<5> &deliveryMode = shipment_ ? shipment_->DelMode : invoice.DelMode;
    const Row &first = rowAt(0);
    switch (field.code) {
    case 3: return shipment_ ? AddressOf(*shipment_) : ShipAddressOf(invoice);
    case 4: return ShipAddressOf(invoice);
    case 5: return invoice.ShipAddr0.empty() ? AddressOf(invoice) : ShipAddressOf(invoice);
    case 6: return forAnother ? AddressOf(*order_) : AddressOf(*shipment_);
    case 7: return DeliveryAddressOf(*order_);
    case 48: return invoice.Location;
    case 85: return deliveryMode;
    case 86: return DeliveryModeText(deliveryMode, invoice.LangCode);
    case 93: return OwnOr(invoice.Fax, customer_->Fax);
    case 94: return OwnOr(invoice.Phone, customer_->Phone);
    case 95: return When(invoice.InvType == InvoiceKind::invoice, invoice.IntRate);
    case 99: return shipment_->ShipDate;
    case 106: return order_->OrdDate;
    case 107: return order_->CustOrdNr;
    case 109: return OwnOr(invoice.VATNr, customer_->VATNr);
    case 110: return When(invoice.OrderNr != -1, OrderReference(invoice.OrderNr));
    case 130: return invoice.Addr1;
    case 131: return invoice.Addr2;
    case 152: return invoice.InvDate;
    case 153: return invoice.SerNr;
    case 180: return When(bool(shipment_), shipment_->SerNr);
    case 220:
    case 259: return GetLangText(InvoiceKindText(invoice.InvType));
    case 221: return invoice.RefStr;
    case 222: return invoice.PayDate;
    case 223: return When(OffersCashDiscount(invoice), CashDiscountDate(invoice));
    case 234: return CustomerOpenBalance(invoice.CustCode).open;
    case 283:
    case 289: return invoice.Comment;
    case 284: return customer_->Objects;
    case 285: return invoice.TransDate;
    case 286: return invoice.OrderNr;
    case 287: return invoice.Addr3;
    case 288: return ObjectNamesText(invoice.Objects);
    case 292: return forAnother ? order_->CustCode : invoice.CustCode;
    case 293: return forAnother ? order_->Addr0 : invoice.Addr0;
    case 300: return When(invoice.SerNr != -1, OcrLine(invoice.CustCode, invoice.SerNr));
    case 301: return When(first.RowKind == SalesRow::credited || first.RowKind == SalesRow::amount, first.OrdRow);
    case 302: return When(first.RowKind == SalesRow::amount, first.RowCost);
    case 312: return order_->PlanDel;
    default: return salesHead(field.code);
    }
  }

  DocValue total(const DocField &field) const override {
    const InvoiceVc &invoice = invoice_;
    switch (field.code) {
    case 32: return vatColumn([](const VatLine &line) { return RateOrExempt(line.rate); });
    case 33: return vatColumn(&VatLine::rate);
    case 34: return vatColumn(&VatLine::vat);
    case 35: return vatColumn(&VatLine::net);
    case 36: return vatColumn(&VatLine::gross);
    case 204: return sumOfItemRows(&Row::Quant);
    case 280: return When(!discountTotal().isZero(), field.parameter);
    case 281: return When(!discountTotal().isZero(), discountTotal());
    case 282: return bankBarCode(Settings<CompanyBlock>().BankAccount);
    case 304: return invoice.Total - invoice.RoundOff;
    case 313: return When(OffersCashDiscount(invoice), LessCashDiscount(invoice));
    case 314: return When(OffersCashDiscount(invoice), CashDiscount(invoice));
    case 316: return SumOf(vatLines_, &VatLine::vat);
    case 317: return SumOf(vatLines_, &VatLine::net);
    case 318: return SumOf(vatLines_, &VatLine::gross);
    case 349: return bankBarCode(Settings<CompanyBlock>().PostGiro);
    case 374: return splitTotal().first;
    case 375: return splitTotal().second;
    default: return invoiceSums(field.code);
    }
  }

private:
  // Rows with an amount but no item show only some of what an item row has.
  static bool Shows(int rowKind, int code) {
    const auto among = [code](std::initializer_list<int> codes) { return std::ranges::count(codes, code) > 0; };
    switch (rowKind) {
    case SalesRow::item: return true;
    case SalesRow::amount: return among({8, 9, 12, 13, 14, 15, 16, 18, 19, 22});
    case SalesRow::downPayment: return among({14, 18, 19, 22});
    default: return code == 14;
    }
  }

  DocValue itemRow(int code, const Row &row) const {
    const auto vat = [&] { return VatOf(invoice_, row.RowKind, row.VATCode, row.Sum); };
    const auto vatCode = GetVatCodeData(row.VATCode);
    switch (code) {
    case 12:
    case 26: return itemOf(row).Group;
    case 16: return {row.vRebate, ftDec1};
    case 21: return vat().rate;
    case 22: return When(!row.Sum.isBlank(), RateOrExempt(vatCode ? vatCode->NetPrc : m4val::blank()));
    case 23: return vat().vat;
    case 24: return When(!row.Sum.isBlank(), invoice_.InclVAT ? row.Sum : row.Sum + vat().vat);
    case 25: return When(!row.Sum.isBlank(), invoice_.InclVAT ? row.Sum - vat().vat : row.Sum);
    case 27: return Find<ItemGroupVc>(itemOf(row).Group)->Name;
    case 43: return row.SerialNr;
    case 348: return {PriceForOne(row), ftDec5};
    case 393: return When(!row.Price.isBlank(), {PriceOf(1, row), ftDec23});
    default: return salesRow(code, row);
    }
  }

  template <class Amount> m4val sumOfItemRows(Amount amountOf) const {
    return SumOf(RowsOf(invoice_), [&](const Row &row) -> m4val {
      return row.RowKind == SalesRow::item ? std::invoke(amountOf, row) : m4val();
    });
  }

  m4val discountTotal() const {
    return sumOfItemRows([](const Row &row) {
      return row.Price.isBlank() ? m4val() : M4ValMulDivDisc2(row.Quant, row.Price, row.PriceUnit, {}) - row.Sum;
    });
  }

  template <class Value> DocValue vatColumn(Value valueOf) const {
    DocValue column;
    for (const VatLine &line : vatLines_) column.add(DocValue(std::invoke(valueOf, line)).text());
    return column;
  }

  str255 bankBarCode(std::string_view account) const {
    return BankBarCode(account, invoice_.Total, invoice_.RefStr, invoice_.PayDate);
  }

  // Whole units and cents, as payment forms have them in two boxes.
  std::pair<std::string, std::string> splitTotal() const {
    const std::string text = M4ValToText(invoice_.Total, 2).str();
    if (text.size() < 3) return {};
    return {text.substr(0, text.size() - 3), text.substr(text.size() - 2)};
  }

  const InvoiceVc &invoice_ = record_;
  const std::vector<VatLine> vatLines_ = VatLinesOf(invoice_);
  Record<OrderVc> order_;
  Record<ShipVc> shipment_; // the first of the order
};

// ---- the reminder ---------------------------------------------------------------------------------------------------

class ReminderValues final : public DocValues {
public:
  ReminderValues(const OpenInvVc &open, bool counts) : open_(open), invoice_(Find<InvoiceVc>(open.InvNr)) {
    type = DocType::reminder;
    entitle(texts::PrintJobs::Reminder, open.InvNr);
    form = {.block = ReminderFormBlock::number, .language = invoice_->LangCode};
    recipient = RecipientOf(*customer_);
    if (counts) invoice_->ReminderNr = NextReminder(*invoice_);
  }

  DocValue head(const DocField &field) const override {
    const InvoiceVc &invoice = *invoice_;
    switch (field.code) {
    case 2: return AddressOf(invoice);
    case 3: return ShipAddressOf(invoice);
    case 77: return open_.OpenVal;
    case 79: return open_.CustCode;
    case 81: return PaymentTermsText(invoice.PayDeal, invoice.LangCode);
    case 82: return invoice.OurContact;
    case 83: return invoice.CustContact;
    case 95: return open_.IntRate;
    case 109: return OwnOr(invoice.VATNr, customer_->VATNr);
    case 152: return invoice.InvDate;
    case 153: return open_.InvNr;
    case 216: return ReminderText(invoice.ReminderNr);
    case 217: return Lines({invoice.Addr1, invoice.Addr2, invoice.Addr3});
    case 218: return Today();
    case 219: return invoice.ReminderNr;
    case 220:
    case 259: return GetLangText(texts::Documents::Reminder);
    case 221: return invoice.RefStr;
    case 222: return invoice.PayDate;
    case 223: return When(!invoice.CashDiscPrc.isBlank(), CashDiscountDate(invoice));
    case 224: return invoice.Addr0;
    case 225: return MultiplyByRate(open_.OpenVal, invoice.ExchRate);
    case 226: return {DateDiffDays(open_.DueDate, Today()), ftLong};
    case 263:
    case 283: return invoice.Comment;
    case 390: return MultiplyByRate(open_.OpenVal, invoice.ExchRate) + ReminderFeeAmount();
    default: return DocValue::unknown();
    }
  }

private:
  const OpenInvVc &open_;
  Record<InvoiceVc> invoice_;
  const Record<CustVc> customer_ = Find<CustVc>(open_.CustCode);
};

} // namespace

DocPointer InvoiceDocument(int type, const InvoiceVc &invoice) {
  return std::make_unique<InvoiceValues>(type, invoice);
}
DocPointer ReminderDocument(const OpenInvVc &open, bool counts) {
  return std::make_unique<ReminderValues>(open, counts);
}

// Form fields that quotations, orders, invoices and contracts have in common. In all these records, the same data has
// the same field name. So a single template, SalesValues, returns the values for all of them.
#pragma once

#include "blocks/InterestBlock.h"
#include "database/network/readahead.h"
#include "definitions/needs.h"
#include "documents/values/lookups.h"
#include "ledger/money/amounts.h"
#include "ledger/money/homecurrency.h"
#include "ledger/money/vat.h"
#include "lists/form-fields.h"
#include "registers/OrderVc.h"
#include "registers/PayTermsVc.h"
#include "registers/UnitVc.h"
#include "texts/Documents.h"

template <class T> DocValue AddressOf(const T &record) {
  return Lines({record.Addr0, record.Addr1, record.Addr2, record.Addr3});
}
template <class T> DocValue ShipAddressOf(const T &record) {
  return Lines({record.ShipAddr0, record.ShipAddr1, record.ShipAddr2, record.ShipAddr3});
}
template <class T> DocValue DeliveryAddressOf(const T &record) {
  return Lines({record.DelAddr0, record.DelAddr1, record.DelAddr2, record.DelAddr3});
}
inline DocValue AddressOf(const CustVc &customer) {
  return Lines({customer.Name, customer.Addr1, customer.Addr2, customer.Addr3});
}
inline DocValue AddressOf(const SupplierVc &supplier) {
  return Lines({supplier.Name, supplier.Addr1, supplier.Addr2, supplier.Addr3});
}

// The price of one unit, if `ofAll` is the price of several units, such as 100. It has up to 5 decimals, so that
// quantity times price gives the amount of the row.
inline DocValue SharedPrice(const m4val &ofAll, const m4val &units) {
  if (ofAll.isBlank()) return {};
  const m4val price = M4ValRound(units.isZero() ? ofAll : ofAll / units, 5);
  return price == M4ValRound(price, 2) ? DocValue(price) : DocValue(price, ftDec5);
}
template <class Row> DocValue PriceForOne(const Row &row) { return SharedPrice(row.Price, row.PriceUnit); }

// An amount in home currency. If the document is in another currency, the home currency is printed behind the amount,
// so that nobody confuses the two.
inline DocValue InHomeCurrency(const m4val &amount, std::string_view currencyOfDocument) {
  if (amount.isBlank() || !IsForeign(currencyOfDocument) || HomeCurrency().empty()) return amount;
  return std::string(DocValue(amount).text()) + " " + std::string(HomeCurrency());
}

inline DocValue SignedDiscount(const m4val &percent) {
  return percent.isBlank() ? DocValue() : DocValue(FieldValue(-percent, ftDec3).shown().str() + "%");
}

// Reads the customer of a document. A client announces with Expect() which other records it is going to read: the
// server then sends all of them in one answer.
template <class T> Record<CustVc> CustomerOf(const T &record) {
  if constexpr (requires { record.OrderNr; }) Expect<OrderVc>(record.OrderNr);
  Expect<PayTermsVc>(record.PayDeal);
  for (const auto &row : RowsOf(record))
    if (!row.ArtCode.empty()) Expect<ItemVc>(row.ArtCode);
  return Find<CustVc>(record.CustCode);
}

template <class T> class SalesValues : public RecordValues<T> {
protected:
  using Row = typename T::Row;
  using RecordValues<T>::record_;

  SalesValues(int kind, const T &record, BlockNumber forms, int titleText)
      : RecordValues<T>(kind, record, forms, titleText), customer_(CustomerOf(record)) {
    if (IsClient())
      for (const Row &row : RowsOf(record))
        if (const ItemVc &item = itemOf(row); !item.Unit.empty()) Expect<UnitVc>(item.Unit);
    this->form.language = record.LangCode;
    this->recipient = RecipientOf(*customer_);
  }

  const ItemVc &itemOf(const Row &row) const { return *items_[row.ArtCode]; }
  m4val sumOfItems(m4val ItemVc::*each) const {
    return SumOf(RowsOf(record_), [&](const Row &row) { return row.Quant * (itemOf(row).*each); });
  }

  DocValue salesRow(int code, const Row &row) const {
    switch (code) {
    case FormField::quantity: return {row.Quant, ftDec3};
    case FormField::description: return row.Spec;
    case FormField::unitPrice: return {row.Price, ftDec23};
    case FormField::discountPercent: return row.vRebate;
    case FormField::discountWithSign: return SignedDiscount(row.vRebate);
    case FormField::rowSum: return row.Sum;
    case FormField::vatCode: return row.VATCode;
    case FormField::priceUnit: return {row.PriceUnit, ftDec3};
    case FormField::priceForOne: return PriceForOne(row);
    default:
      return FirstKnown(ItemCodeValue(code, row.ArtCode), ItemValue(code, itemOf(row), row.Quant, record_.LangCode));
    }
  }

  DocValue salesHead(int code) const {
    const T &record = record_;
    switch (code) {
    case FormField::nameAndAddress: return AddressOf(record);
    case FormField::customerCode: return record.CustCode;
    case FormField::secondContact: return customer_->Contact2;
    case FormField::paymentTerms: return PaymentTermsText(record.PayDeal, record.LangCode);
    case FormField::ourContact: return record.OurContact;
    case FormField::customerContact: return record.CustContact;
    case FormField::deliveryModeCode:
    case FormField::invoiceDeliveryModeCode: return record.DelMode;
    case FormField::deliveryMode:
    case FormField::invoiceDeliveryMode: return DeliveryModeText(record.DelMode, record.LangCode);
    case FormField::salespersonCode:
    case FormField::salespersonUserCode: return record.SalesMan;
    case FormField::currency: return CurrencyOrHome(record.CurncyCode);
    case FormField::deliveryTermsCode:
    case FormField::invoiceDeliveryTermsCode: return record.DelTerms;
    case FormField::deliveryTerms:
    case FormField::invoiceDeliveryTerms: return DeliveryTermsText(record.DelTerms, record.LangCode);
    case FormField::salesperson:
    case FormField::salespersonUserName: return UserNameByCode(record.SalesMan);
    case FormField::latePaymentInterest: return Settings<InterestBlock>().InterestPrc;
    case FormField::name: return record.Addr0;
    case FormField::exchangeRate: return {record.ExchRate, ftDec4};
    case FormField::objects: return record.Objects;
    case FormField::fullNameAndAddress:
      return Lines({record.Addr0, record.CustContact, record.Addr1, record.Addr2, record.Addr3});
    default: return DocValue::unknown();
    }
  }

  m4val vat() const { return ChargedVat(record_); }
  // The total without VAT. If the prices include VAT (InclVAT), NetSum includes it, too. So the total without VAT is
  // then worked out from `Total`.
  m4val net() const {
    if (!record_.InclVAT) return record_.NetSum;
    if constexpr (requires { record_.RoundOff; }) return record_.Total - record_.RoundOff - vat();
    return record_.Total - vat();
  }

  DocValue salesSums(int code) const {
    const T &record = record_;
    switch (code) {
    case FormField::netSum: return net();
    case FormField::vatSum: return vat();
    case FormField::total: return record.Total;
    case FormField::totalInWords: return AmountInWords(record.Total, ftAmount, record.CurncyCode);
    case FormField::totalVolume: return sumOfItems(&ItemVc::Volume);
    case FormField::totalWeight: return sumOfItems(&ItemVc::Weight);
    case FormField::vatSumInHomeCurrency:
      return When(IsForeign(record.CurncyCode) && !vat().isZero(), inHomeCurrency(vat()));
    case FormField::netSumInHomeCurrency: return inHomeCurrency(net());
    case FormField::totalInHomeCurrency: return inHomeCurrency(record.Total);
    default: return DocValue::unknown();
    }
  }

  // Sums that only invoices and contracts have: with or without freight, and with or without amounts exempt from VAT.
  DocValue invoiceSums(int code) const {
    const T &record = record_;
    const m4val withoutExempt = record.NetSum - record.VATFreeSum;
    switch (code) {
    case FormField::vatLiableSum: return record.InclVAT ? record.Total - vat() - record.VATFreeSum : withoutExempt;
    case FormField::netSumWithoutExempt: return withoutExempt;
    case FormField::vatExemptSum: return record.VATFreeSum;
    case FormField::totalWithoutFreight: return net() - record.FrPrice + vat();
    case FormField::vatLiableWithoutFreight: return (record.InclVAT ? record.NetSum : withoutExempt) - record.FrPrice;
    case FormField::freight: return When(!record.FrPrice.isZero(), record.FrPrice);
    case FormField::netSumWithoutFreight: return record.NetSum - record.FrPrice;
    case FormField::rounding: return When(!record.RoundOff.isZero(), record.RoundOff);
    case FormField::toPayOrCredit:
      return GetLangText(record.Total < 0 ? texts::Documents::ToYourCredit : texts::Documents::ToPay);
    default: return salesSums(code);
    }
  }

  DocValue inHomeCurrency(const m4val &amount) const {
    return InHomeCurrency(MultiplyByRate(amount, record_.ExchRate), record_.CurncyCode);
  }

  const Record<CustVc> customer_;
  ItemsOfDocument items_;
};

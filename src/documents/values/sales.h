// Quotations, orders, invoices and contracts call their fields by the same names, and forms ask for them by the same
// codes. Each of them answers what is its own and leaves the rest to these tables.
#pragma once

#include "blocks/InterestBlock.h"
#include "definitions/needs.h"
#include "documents/values/lookups.h"
#include "ledger/money/amounts.h"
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

template <class Row> m4val PriceForOne(const Row &row) {
  return row.PriceUnit.isZero() || row.Price.isBlank() ? row.Price : row.Price / row.PriceUnit;
}

inline DocValue SignedDiscount(const m4val &percent) {
  return percent.isBlank() ? DocValue() : DocValue(FieldValue(-percent, ftDec3).shown().str() + "%");
}

template <class T> class SalesValues : public RecordValues<T> {
protected:
  using Row = typename T::Row;
  using RecordValues<T>::record_;

  SalesValues(int kind, const T &record, BlockNumber forms, int titleText)
      : RecordValues<T>(kind, record, forms, titleText), customer_(Find<CustVc>(record.CustCode)) {
    this->form.language = record.LangCode;
    this->recipient = RecipientOf(*customer_);
  }

  const ItemVc &itemOf(const Row &row) const { return *items_[row.ArtCode]; }
  m4val sumOfItems(m4val ItemVc::*each) const {
    return SumOf(RowsOf(record_), [&](const Row &row) { return row.Quant * (itemOf(row).*each); });
  }

  DocValue salesRow(int code, const Row &row) const {
    switch (code) {
    case 13: return {row.Quant, ftDec3};
    case 14: return row.Spec;
    case 15: return {row.Price, ftDec23};
    case 16: return row.vRebate;
    case 17: return SignedDiscount(row.vRebate);
    case 18: return row.Sum;
    case 19: return row.VATCode;
    case 347: return {row.PriceUnit, ftDec3};
    case 348: return {PriceForOne(row), ftDec23};
    default:
      return FirstKnown(ItemCodeValue(code, row.ArtCode), ItemValue(code, itemOf(row), row.Quant, record_.LangCode));
    }
  }

  DocValue salesHead(int code) const {
    const T &record = record_;
    switch (code) {
    case 2: return AddressOf(record);
    case 79: return record.CustCode;
    case 80: return customer_->Contact2;
    case 81: return PaymentTermsText(record.PayDeal, record.LangCode);
    case 82: return record.OurContact;
    case 83: return record.CustContact;
    case 85:
    case 294: return record.DelMode;
    case 86:
    case 295: return DeliveryModeText(record.DelMode, record.LangCode);
    case 87:
    case 290: return record.SalesMan;
    case 88: return record.CurncyCode;
    case 89:
    case 296: return record.DelTerms;
    case 90:
    case 297: return DeliveryTermsText(record.DelTerms, record.LangCode);
    case 92:
    case 291: return UserNameByCode(record.SalesMan);
    case 95: return Settings<InterestBlock>().InterestPrc;
    case 154: return record.Addr0;
    case 172: return {record.ExchRate, ftDec4};
    case 176: return record.Objects;
    case 382: return Lines({record.Addr0, record.CustContact, record.Addr1, record.Addr2, record.Addr3});
    default: return DocValue::unknown();
    }
  }

  DocValue salesSums(int code) const {
    const T &record = record_;
    switch (code) {
    case 73: return record.NetSum;
    case 74: return record.VATSum;
    case 77: return record.Total;
    case 78: return AmountInWords(record.Total, ftAmount);
    case 96: return sumOfItems(&ItemVc::Volume);
    case 97: return sumOfItems(&ItemVc::Weight);
    case 173: return MultiplyByRate(record.VATSum, record.ExchRate);
    case 174: return MultiplyByRate(record.NetSum, record.ExchRate);
    case 175: return MultiplyByRate(record.Total, record.ExchRate);
    default: return DocValue::unknown();
    }
  }

  // Invoices and contracts also know of freight, and of what carries no VAT.
  DocValue invoiceSums(int code) const {
    const T &record = record_;
    const m4val withoutExempt = record.NetSum - record.VATFreeSum;
    switch (code) {
    case 303: return record.InclVAT ? record.Total - record.VATSum - record.VATFreeSum : withoutExempt;
    case 305: return withoutExempt;
    case 306: return record.VATFreeSum;
    case 307: return record.NetSum - record.FrPrice + record.VATSum;
    case 308: return (record.InclVAT ? record.NetSum : withoutExempt) - record.FrPrice;
    case 309: return record.FrPrice;
    case 310: return record.NetSum - record.FrPrice;
    case 311: return record.RoundOff;
    case 315: return GetLangText(record.Total < 0 ? texts::Documents::ToYourCredit : texts::Documents::ToPay);
    default: return salesSums(code);
    }
  }

  const Record<CustVc> customer_;
  ItemsOfDocument items_;
};

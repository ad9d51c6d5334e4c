// Settings, item groups and account conversions have three VAT codes and three sales accounts: for domestic sales,
// sales in the EU, and exports. These functions choose the one for a kind of sale.
#pragma once

#include "values/SalesKind.h"

template <class Value>
const Value &ForSaleOf(int salesKind, const Value &domestic, const Value &eu, const Value &exported) {
  return salesKind == SalesKind::eu ? eu : salesKind == SalesKind::exported ? exported : domestic;
}

template <class T> const auto &VatCodeOf(const T &source, int salesKind) {
  return ForSaleOf(salesKind, source.VATCode0, source.VATCode1, source.VATCode2);
}
template <class T> const auto &SalesAccountOf(const T &source, int salesKind) {
  return ForSaleOf(salesKind, source.SalesAcc0, source.SalesAcc1, source.SalesAcc2);
}

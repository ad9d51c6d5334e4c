#include "modules/sales/credit.h"

#include "modules/sales/openinvoices.h"

CustomerCredit GetCustomerCredit(std::string_view code) {
  const auto customer = Find<CustVc>(code);
  if (!customer) return {};
  const auto other = customer->InvCustCode.empty() ? Record<CustVc>() : Find<CustVc>(customer->InvCustCode);
  const CustVc &payer = other ? *other : *customer;
  return {customer, payer.CreditLimit, CustomerOpenBalance(payer.Code).open};
}

// What a customer owes, beside what he may owe.
#pragma once

#include "database/records/records.h"
#include "registers/CustVc.h"
#include "registers/OrderVc.h"

// In home currency, less the money that he has on account. When another customer gets his invoices, both are that one's.
struct CustomerCredit {
  Record<CustVc> customer; // false when there is none
  m4val limit = m4val::blank(), balance = m4val::blank();

  bool isExceeded() const { return limit > 0 && balance > limit; }
};
CustomerCredit GetCustomerCredit(std::string_view customer);

// False: with what the order will still bring he would owe too much. The user has been told. Companies choose whether
// deliveries wait for that.
bool ShipmentCreditLimitCheck(const OrderVc &order);

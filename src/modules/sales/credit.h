// A customer's balance and his credit limit.
#pragma once

#include "database/records/records.h"
#include "registers/CustVc.h"
#include "registers/OrderVc.h"

// In home currency. Money that the customer has on account lowers the balance. If another customer gets his invoices
// (InvCustCode), limit and balance are those of that other customer.
struct CustomerCredit {
  Record<CustVc> customer; // empty if there is no such customer
  m4val limit = m4val::blank(), balance = m4val::blank();

  bool isExceeded() const { return limit > 0 && balance > limit; }
};
CustomerCredit GetCustomerCredit(std::string_view customer);

// Whether the customer stays within his credit limit when the rest of the order is invoiced. Shows a message if not.
bool ShipmentCreditLimitCheck(const OrderVc &order);

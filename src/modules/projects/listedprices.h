// Work has its prices in home currency. Where a price list is in the currency of the customer, he has agreed to what stands
// there: his invoice has that price, whatever it was worth on the day when the work was entered.
#pragma once

#include "registers/InvoiceVc.h"
#include "registers/ProjTransVc.h"
#include "registers/ProjectVc.h"

#include <map>
#include <string>

class ListedPrices {
public:
  ListedPrices(const ProjectVc &project, const tLongDate &day); // of the invoice

  ProjTransVc of(const ProjTransVc &work); // with the price, sum and margin that it has on that day

private:
  InvoiceVc terms_; // of the customer
  bool isOfCustomer_ = false;
  std::map<std::string, m4val> listed_; // by item
};

// Somebody has typed the sum, and not the price.
bool HasTypedSum(const ProjTransVc &work);
// Where his list is in another currency, work has had its price at the rate of the day.
bool HasListedPrice(const InvoiceVc &termsOfCustomer, const ProjTransVc &work);

// Before work is invoiced, so that the results of the project are those of its invoices.
void TakeListedPrices(const ProjectVc &project, const tLongDate &cutOff, const tLongDate &day);

// Prices of work are stored in home currency. But if the customer's price list is in the customer's currency, the
// invoice has the price from that list, whatever it was worth on the day when the work was entered.
#pragma once

#include "registers/InvoiceVc.h"
#include "registers/ProjTransVc.h"
#include "registers/ProjectVc.h"

#include <map>
#include <string>

class ListedPrices {
public:
  ListedPrices(const ProjectVc &project, const tLongDate &day); // `day` is the invoice date

  ProjTransVc of(const ProjTransVc &work); // with the price, sum and margin of the invoice date

private:
  InvoiceVc terms_; // an invoice that only has the customer's terms
  bool isOfCustomer_ = false;
  std::map<std::string, m4val> listed_; // list prices by item
};

// Whether the user has typed the sum, and not the price.
bool HasTypedSum(const ProjTransVc &work);
// Whether the work has its price from the customer's price list, and this list is in another currency. The price was
// then converted at the exchange rate of the day.
bool HasListedPrice(const InvoiceVc &termsOfCustomer, const ProjTransVc &work);

// Before work is invoiced, stores in it the prices that it gets from the customer's price list on the invoice. So
// reports on the project show the same amounts as its invoices.
void TakeListedPrices(const ProjectVc &project, const tLongDate &cutOff, const tLongDate &day);

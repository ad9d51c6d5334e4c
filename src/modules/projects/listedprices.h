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

  ProjTransVc of(const ProjTransVc &work); // with the price, sum and margin that it has on the invoice date

private:
  InvoiceVc terms_; // of the customer
  bool isOfCustomer_ = false;
  std::map<std::string, m4val> listed_; // by item
};

// Whether the user has typed the sum, and not the price.
bool HasTypedSum(const ProjTransVc &work);
// Whether the work has its price from the customer's price list, and that list is in another currency: the price was
// converted at the rate of the day.
bool HasListedPrice(const InvoiceVc &termsOfCustomer, const ProjTransVc &work);

// Stores these prices in the work before it is invoiced, so that reports on the project show the
// same amounts as its invoices.
void TakeListedPrices(const ProjectVc &project, const tLongDate &cutOff, const tLongDate &day);

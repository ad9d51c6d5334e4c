// Prices of work are stored in home currency. If the customer's price list is in his own currency, the list price is
// converted at the exchange rate of the invoice date. The invoice converts it back at the same rate, so the customer
// pays exactly the list price.
#pragma once

#include "registers/InvoiceVc.h"
#include "registers/ProjTransVc.h"
#include "registers/ProjectVc.h"

#include <map>
#include <string>

class ListedPrices {
public:
  ListedPrices(const ProjectVc &project, const tLongDate &day); // `day` is the invoice date

  // Returns the work with its list price, converted to home currency at the exchange rate of the invoice date. A price
  // that a user has typed is not changed.
  ProjTransVc of(const ProjTransVc &work);

private:
  InvoiceVc terms_; // a dummy invoice, to look up the customer's prices
  bool isOfCustomer_ = false;
  std::map<std::string, m4val> listed_; // list prices by item
};

// Whether the user has typed the sum of the work instead of its price.
bool HasTypedSum(const ProjTransVc &work);
// Whether the price of the work comes from a price list in a foreign currency.
bool HasListedPrice(const InvoiceVc &termsOfCustomer, const ProjTransVc &work);

// For all work that is about to be invoiced: converts its list price at the rate of the invoice date, and stores it. So
// reports on the project show the same amounts as its invoices.
void TakeListedPrices(const ProjectVc &project, const tLongDate &cutOff, const tLongDate &day);

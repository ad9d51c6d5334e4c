// Prices of work are stored in home currency. If the customer's price list is in his own currency, its price is
// converted again at the exchange rate of the invoice date. So the invoice has exactly the price of the list.
#pragma once

#include "registers/InvoiceVc.h"
#include "registers/ProjTransVc.h"
#include "registers/ProjectVc.h"

#include <map>
#include <string>

class ListedPrices {
public:
  ListedPrices(const ProjectVc &project, const tLongDate &day); // `day` is the invoice date

  ProjTransVc of(const ProjTransVc &work); // the work, with its list price at the rate of the invoice date

private:
  InvoiceVc terms_; // an invoice that only has the customer's terms
  bool isOfCustomer_ = false;
  std::map<std::string, m4val> listed_; // list prices by item
};

// Whether the user has typed the sum of the work instead of its price.
bool HasTypedSum(const ProjTransVc &work);
// Whether the price of the work was converted from the customer's price list. False if the list is in home currency.
bool HasListedPrice(const InvoiceVc &termsOfCustomer, const ProjTransVc &work);

// For all work that is about to be invoiced: converts its list price at the rate of the invoice date, and stores it. So
// reports on the project show the same amounts as its invoices.
void TakeListedPrices(const ProjectVc &project, const tLongDate &cutOff, const tLongDate &day);

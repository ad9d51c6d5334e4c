// What interest invoices have charged a customer with, so that nobody pays anything twice. The heading above a row tells which
// period it is about. Without one the day of a payment does, when interest is counted from the due date. Those that were
// credited in full have charged nothing.
#pragma once

#include "modules/sales/receivables.h"
#include "registers/CustVc.h"

#include <set>
#include <string>
#include <vector>

class ChargedInterest {
public:
  ChargedInterest(const CustVc &customer, const tLongDate &first, const tLongDate &last);

  // ---- in the period
  bool hasCurrency(std::string_view currency) const { return currencies_.contains(std::string(currency)); }
  // Leaves what no interest invoice has of what was paid of an invoice: nothing when it was charged as open. `since` is the
  // day from which days of interest are counted.
  void leaveNew(std::vector<PaymentOfInvoice> &paid, std::int32_t invoice, const tLongDate &since) const;

  // ---- in any
  bool hadFee(std::int32_t invoice) const { return withFee_.contains(invoice); }

private:
  const tLongDate first_, last_;
  std::set<std::string> currencies_;
  std::vector<InvoiceVc::Row> rows_, rowsWithoutPeriod_;
  std::set<std::int32_t> withFee_;
};

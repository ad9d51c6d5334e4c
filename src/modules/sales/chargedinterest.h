// What earlier interest invoices have charged to a customer, so that no interest is charged twice.
#pragma once

#include "modules/sales/receivables.h"
#include "registers/CustVc.h"

#include <map>
#include <set>
#include <string>
#include <vector>

class ChargedInterest {
public:
  ChargedInterest(const CustVc &customer, const tLongDate &first, const tLongDate &last);

  // ---- in this period
  bool hasCurrency(std::string_view currency) const { return currencies_.contains(std::string(currency)); }
  // Leaves only those amounts in `paid` for which no interest was charged yet. `since` is the day from which interest
  // is counted.
  void leaveNew(std::vector<PaymentOfInvoice> &paid, std::int32_t invoice, const tLongDate &since) const;

  // ---- in any period
  bool hadFee(std::int32_t invoice) const { return withFee_.contains(invoice); }
  // The numbers of earlier interest invoices whose period overlaps that of the new interest invoice. Only those that
  // have charged interest on `invoice`.
  const std::set<std::int32_t> &withSameDays(std::int32_t invoice) const;
  // The days of interest that were already charged on `invoice` before it was paid.
  std::int32_t daysWhileOpen(std::int32_t invoice) const;

private:
  const tLongDate first_, last_;
  std::set<std::string> currencies_;
  std::vector<InvoiceVc::Row> rows_, paidInOthers_;
  std::set<std::int32_t> withFee_;
  std::map<std::int32_t, std::set<std::int32_t>> withSameDays_;
  std::map<std::int32_t, std::int32_t> daysWhileOpen_;
};

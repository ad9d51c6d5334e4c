// The interest that earlier interest invoices have charged a customer with, so that nothing is charged twice. In an
// interest invoice, the heading above a row has the period of the interest. If interest is counted from the due date, a
// late payment is charged only once, whatever the period, and is known by its date. Interest invoices that were
// credited in full do not count.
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
  // Removes from `paid` the payments of the invoice that were already charged. If the invoice was charged as open, all
  // payments are removed. `since` is the date from which days of interest are counted.
  void leaveNew(std::vector<PaymentOfInvoice> &paid, std::int32_t invoice, const tLongDate &since) const;

  // ---- in any period
  bool hadFee(std::int32_t invoice) const { return withFee_.contains(invoice); }
  // Interest invoices of other periods that overlap this one, and that have charged this invoice.
  const std::set<std::int32_t> &withSameDays(std::int32_t invoice) const;
  std::int32_t daysWhileOpen(std::int32_t invoice) const; // days after the due date that were charged while it was open

private:
  const tLongDate first_, last_;
  std::set<std::string> currencies_;
  // rows_ are the charges of this period. paidInOthers_ are late payments that were charged under another heading, or
  // under none.
  std::vector<InvoiceVc::Row> rows_, paidInOthers_;
  std::set<std::int32_t> withFee_;
  std::map<std::int32_t, std::set<std::int32_t>> withSameDays_; // by invoice
  std::map<std::int32_t, std::int32_t> daysWhileOpen_;
};

// The interest that earlier interest invoices have charged a customer with, so that nothing is charged twice. Interest
// invoices that were credited in full do not count.
//
// In an interest invoice, a heading above the charges names their period. If interest is counted from the due date, a
// late payment is charged only once, whatever the period, and is recognised by its date.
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
  // Removes from `paid` the payments of the invoice for which interest was already charged. If interest was charged
  // while the invoice was still open, all payments are removed. `since` is the date from which days of interest are
  // counted.
  void leaveNew(std::vector<PaymentOfInvoice> &paid, std::int32_t invoice, const tLongDate &since) const;

  // ---- in any period
  bool hadFee(std::int32_t invoice) const { return withFee_.contains(invoice); }
  // The interest invoices that have charged `invoice` for another period with some of the same days.
  const std::set<std::int32_t> &withSameDays(std::int32_t invoice) const;
  std::int32_t daysWhileOpen(std::int32_t invoice) const; // days of interest that were charged while it was open

private:
  const tLongDate first_, last_;
  std::set<std::string> currencies_;
  // rows_ has the charges of this period. paidInOthers_ has the charges for late payments in interest invoices that are
  // for another period, or name none.
  std::vector<InvoiceVc::Row> rows_, paidInOthers_;
  std::set<std::int32_t> withFee_;
  std::map<std::int32_t, std::set<std::int32_t>> withSameDays_; // by invoice
  std::map<std::int32_t, std::int32_t> daysWhileOpen_;
};

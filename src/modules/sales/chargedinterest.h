// The interest that earlier interest invoices have charged to a customer, so that nothing is charged twice. Interest
// invoices that were credited in full do not count.
//
// An interest invoice is for a period, which is named in a heading above its rows. If the settings count interest from
// the due date, late payments are also looked for in interest invoices for other periods.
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
  // Subtracts from `paid` the payments for which interest was already charged, so that only new ones are left. Removes
  // all payments if interest was charged before the invoice was paid. `since` is the day from which interest is
  // counted.
  void leaveNew(std::vector<PaymentOfInvoice> &paid, std::int32_t invoice, const tLongDate &since) const;

  // ---- in any period
  bool hadFee(std::int32_t invoice) const { return withFee_.contains(invoice); }
  // The interest invoices that have charged interest on `invoice` for some of the same days, but not for the same
  // period.
  const std::set<std::int32_t> &withSameDays(std::int32_t invoice) const;
  std::int32_t daysWhileOpen(std::int32_t invoice) const; // interest days charged before it was paid

private:
  const tLongDate first_, last_;
  std::set<std::string> currencies_;
  // rows_ has the charges of this period. paidInOthers_ has the charges for late payments in other interest invoices.
  std::vector<InvoiceVc::Row> rows_, paidInOthers_;
  std::set<std::int32_t> withFee_;
  std::map<std::int32_t, std::set<std::int32_t>> withSameDays_; // by invoice
  std::map<std::int32_t, std::int32_t> daysWhileOpen_;
};

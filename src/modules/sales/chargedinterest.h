// What interest invoices have charged a customer with, so that nobody pays anything twice. The heading above a row tells which
// period it is about. Counted from the due date, a late payment is charged once, whatever the period: its day tells. Those that
// were credited in full have charged nothing.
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

  // ---- in the period
  bool hasCurrency(std::string_view currency) const { return currencies_.contains(std::string(currency)); }
  // Leaves what no interest invoice has of what was paid of an invoice: nothing when it was charged as open. `since` is the
  // day from which days of interest are counted.
  void leaveNew(std::vector<PaymentOfInvoice> &paid, std::int32_t invoice, const tLongDate &since) const;

  // ---- in any
  bool hadFee(std::int32_t invoice) const { return withFee_.contains(invoice); }
  // Interest invoices of other periods that have days of this one, and have charged the invoice.
  const std::set<std::int32_t> &withSameDays(std::int32_t invoice) const;
  std::int32_t daysWhileOpen(std::int32_t invoice) const; // that an open invoice was charged for, since its due date

private:
  const tLongDate first_, last_;
  std::set<std::string> currencies_;
  std::vector<InvoiceVc::Row> rows_, paidInOthers_; // late payments under another heading, or none
  std::set<std::int32_t> withFee_;
  std::map<std::int32_t, std::set<std::int32_t>> withSameDays_; // by invoice
  std::map<std::int32_t, std::int32_t> daysWhileOpen_;
};

// Export 166: customer invoices for a finance company that buys or collects them. finance.cpp chooses them and writes
// the file. Each country has a source file of its own, which builds the records.
#pragma once

#include "exchange/bank/leftout.h"
#include "exchange/bank/records.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/PayTermsVc.h"
#include "registers/RcVc.h"

#include <functional>

namespace bank {

// The approved invoices that the user has chosen, without those that customers have paid or that were written off.
class InvoicesToHandOver {
public:
  enum Order { byNumber, byDate };
  explicit InvoicesToHandOver(const RcVc &spec) : spec(spec) {}

  // Adds an invoice to the file, and returns an empty text. If a text in the invoice is too long, returns that
  // text, and leaves the invoice out.
  using Write = std::function<std::string(const InvoiceVc &invoice, const CustVc &customer)>;
  // Calls `write` for each invoice. If `currency` is set, it tells which currencies are wanted.
  void each(Order order, const Write &write, const std::function<bool(std::string_view)> &currency = {});

  const RcVc &spec;
  int written = 0;
  // Invoices that are not in the file, for the message at the end of the export.
  LeftOut leftOut{msg::InvoicesNotApproved};

  void tellLeftOut() const;
};

Records SwedishFinanceFile(InvoicesToHandOver &invoices);
Records NorwegianFinanceFile(InvoicesToHandOver &invoices);
Records FinnishFinanceFile(InvoicesToHandOver &invoices, std::int32_t batch);

// ---- values that the countries share --------------------------------------------------------------------------------

// Adds `records` to `file`, and returns an empty text. If a text in `records` is too long for its column, adds nothing
// and returns that text.
std::string AddIfTheyFit(Records &file, const Records &records);

struct PostalAddress {
  std::string code, town;
};
PostalAddress PostalAddressOf(const CustVc &customer);
Str<60> CountryOf(const CustVc &customer); // the name of the country

std::string ThreeDigits(std::int32_t days);
// Returns the cash discount as five digits: three for the days, and two for the tenths of a percent. 01025 is 2.5
// percent within 10 days.
std::string CashDiscountCode(const PayTermsVc &terms);

} // namespace bank

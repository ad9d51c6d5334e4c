// Export 166: customer invoices for a finance company that buys or collects them. finance.cpp chooses them and writes the
// file; the records of each country stand in a file of their own.
#pragma once

#include "exchange/bank/leftout.h"
#include "exchange/bank/records.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/PayTermsVc.h"
#include "registers/RcVc.h"

#include <functional>

namespace bank {

// The approved invoices that were asked for, without those that customers have paid or that were written off.
class InvoicesToHandOver {
public:
  enum Order { byNumber, byDate };
  explicit InvoicesToHandOver(const RcVc &spec) : spec(spec) {}

  // `write` gets each with its customer, and answers what is too long for its records. Without such a text they are in the
  // file, else the invoice is left out. `currency` takes only the invoices that it holds for.
  using Write = std::function<std::string(const InvoiceVc &invoice, const CustVc &customer)>;
  void each(Order order, const Write &write, const std::function<bool(std::string_view)> &currency = {});

  const RcVc &spec;
  int written = 0;
  LeftOut leftOut{msg::InvoicesNotApproved}; // the file of the next days would not have them either

  void tellLeftOut() const;
};

Records SwedishFinanceFile(InvoicesToHandOver &invoices);
Records NorwegianFinanceFile(InvoicesToHandOver &invoices);
Records FinnishFinanceFile(InvoicesToHandOver &invoices, std::int32_t batch);

// ---- values that the countries share --------------------------------------------------------------------------------

std::string AddIfTheyFit(Records &file, const Records &records); // answers as Write does

struct PostalAddress {
  std::string code, town;
};
PostalAddress PostalAddressOf(const CustVc &customer);
Str<60> CountryOf(const CustVc &customer); // its name

std::string ThreeDigits(std::int32_t days);
std::string CashDiscountCode(const PayTermsVc &terms); // the days and the percentage: 01025 is 2.5 within ten days

} // namespace bank

// Export 166: customer invoices for a finance company that buys or collects them. finance.cpp chooses them and writes
// the file; the records of each country stand in a file of their own.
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

  // Calls `write` for each invoice with its customer. It returns the text that is too long for the records: then the
  // invoice is left out. An empty text means that the records are in the file. `currency` chooses the invoices by their
  // currency.
  using Write = std::function<std::string(const InvoiceVc &invoice, const CustVc &customer)>;
  void each(Order order, const Write &write, const std::function<bool(std::string_view)> &currency = {});

  const RcVc &spec;
  int written = 0;
  LeftOut leftOut{msg::InvoicesNotApproved}; // drafts do not come with the next file by themselves

  void tellLeftOut() const;
};

Records SwedishFinanceFile(InvoicesToHandOver &invoices);
Records NorwegianFinanceFile(InvoicesToHandOver &invoices);
Records FinnishFinanceFile(InvoicesToHandOver &invoices, std::int32_t batch);

// ---- values that the countries share --------------------------------------------------------------------------------

std::string AddIfTheyFit(Records &file, const Records &records); // returns the same as a Write function

struct PostalAddress {
  std::string code, town;
};
PostalAddress PostalAddressOf(const CustVc &customer);
Str<60> CountryOf(const CustVc &customer); // its name

std::string ThreeDigits(std::int32_t days);
std::string CashDiscountCode(const PayTermsVc &terms); // the days and the percentage: 01025 is 2.5 within ten days

} // namespace bank

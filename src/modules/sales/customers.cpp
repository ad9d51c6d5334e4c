// Customers, and what is kept with them: discounts, what their status shows.
#include "blocks/LastNumbersBlock.h"
#include "core/services.h"
#include "database/records/session.h"
#include "definitions/needs.h"
#include "ledger/money/terms.h"
#include "ledger/records/deleting.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/nextcodes.h"
#include "ledger/records/notinvoiced.h"
#include "messages/Records.h"
#include "messages/Sales.h"
#include "modules/sales/door.h"
#include "registers/ContractVc.h"
#include "registers/CustStatVc.h"
#include "registers/CustVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"
#include "registers/QtyLevelVc.h"
#include "registers/UserReportVc.h"
#include "values/Country.h"

namespace {

// Codes count on from the last customer stored; when that leads to one that exists, from the last of all.
Str<20> NextCustomerCode() {
  Str<20> &last = RememberedSettings<LastNumbersBlock>().LastCustCode;
  const bool isTaken = Exists<CustVc>(IncrementCodeNumber(last));
  const Str<20> code = NextFreeCode<CustVc>(isTaken ? LastCode<CustVc>() : last);
  if (!code.empty()) last = code;
  return code;
}

void BeginCustomer(CustVc &customer) {
  customer.Code = NextCustomerCode();
  customer.InterestFlag = customer.RemindFlag = 1;
  customer.CreditLimit = m4val::blank();
  customer.PayDeal = ReadPaymentTerm({})->TermCode; // or new terms might become his
}

// In Finland the code becomes a part of payment references. A customer with another one, who came with a text file or before
// the company chose its country, can still be changed.
int ValidateCustomerCode(CustVc &customer, const CustVc *stored, Occasion) {
  constexpr std::size_t mostDigits = 8;
  const auto refuse = [](int message) { return SetFieldError(message, &CustVc::Code); };
  if (customer.Code.empty()) return refuse(msg::EnterCustomer);
  if (GetCountryCode() != Country::finland || (stored && stored->Code == customer.Code)) return 0;
  if (PStrDigitsOnly(customer.Code) != customer.Code.view()) return refuse(msg::CustomerCodeDigitsOnly);
  return customer.Code.size() > mostDigits ? refuse(msg::CustomerCodeTooLong) : 0;
}

// The jobs that invoice deliveries and contracts go by the customers, and would pass over his. The invoice of a project
// could not be approved.
bool HasSomethingToInvoice(const CustVc &customer) {
  constexpr std::int16_t open = 1;
  for (auto &contract : Walk(ContractVc::By::CustCode, customer.Code))
    if (contract->Active) return true;
  for (auto &project : Walk(ProjectVc::By::CustCode, customer.Code))
    if (HasWorkToInvoice(project->Code)) return true;
  return Exists(OrderVc::By::OSCU, open, customer.Code);
}
bool MayDeleteCustomer(const CustVc &customer, bool show) {
  return MayDeleteUnless(Exists<CustStatVc>(customer.Code), show, msg::RecordHasStatistics) &&
         MayDeleteUnless(HasSomethingToInvoice(customer), show);
}

void BeginUserReport(UserReportVc &report) {
  BlankAmounts(report);
  report.UserCode = CurrentSession().user;
}

} // namespace

std::span<const RegisterRules> CustomerRules() {
  static const RegisterRules rules[] = {
      Rules<CustVc>{
          .validate = ValidateCustomerCode,
          .afterInsert = [](CustVc &customer,
                            Recid) { RememberedSettings<LastNumbersBlock>().LastCustCode = customer.Code; },
          .mayDelete = MayDeleteCustomer,
          .defaults = BeginCustomer,
          .resetDuplicate = [](CustVc &customer) { customer.Code = NextCustomerCode(); },
          .typedFields = {&CustVc::Code}, // nothing but that: a text leaves out what a new customer begins with
          .hasKey = [](const CustVc &customer,
                       std::string_view key) { return !customer.Closed || !key.starts_with("Act"); },
      },
      Rules<QtyLevelVc>{.defaults = BlankAmounts},
      Rules<UserReportVc>{
          .defaults = BeginUserReport,
          .resetDuplicate = [](UserReportVc &report) { report.UserCode = CurrentSession().user; },
      },
  };
  return rules;
}

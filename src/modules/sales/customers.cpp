// Rules of customers, of quantity levels (limits for discounts), and of each user's settings for the customer status
// report.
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

// The next code after the customer who was stored last. If that code is taken, the next one after the last code of all.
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
  customer.PayDeal = ReadPaymentTerm({})->TermCode; // he keeps these terms if the default changes
}

// In Finland, the code becomes a part of payment references, so it may only have up to 8 digits.
int ValidateCustomerCode(CustVc &customer, const CustVc *stored, Occasion) {
  constexpr std::size_t mostDigits = 8;
  const auto refuse = [](int message) { return SetFieldError(message, &CustVc::Code); };
  if (customer.Code.empty()) return refuse(msg::EnterCustomer);
  // A code that is already stored may stay, such as one from a text file.
  if (GetCountryCode() != Country::finland || (stored && stored->Code == customer.Code)) return 0;
  if (PStrDigitsOnly(customer.Code) != customer.Code.view()) return refuse(msg::CustomerCodeDigitsOnly);
  return customer.Code.size() > mostDigits ? refuse(msg::CustomerCodeTooLong) : 0;
}

// A customer with something to invoice may not be deleted. The jobs that invoice deliveries and contracts would skip
// him, and the invoice for a project could not be approved.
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
          .typedFields = {&CustVc::Code},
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

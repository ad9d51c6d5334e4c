// Accounts on which the company pays or charges interest, and its rates.
#include "ledger/door.h"
#include "registers/CustAccVc.h"
#include "registers/CustVc.h"
#include "registers/IntCodeVc.h"
#include "registers/IntRateVc.h"

namespace {

// Runs when CustCode is typed. If no customer has that code, the name already in the record stays
// as it is.
void TakeCustomer(CustAccVc &account, const CustAccVc &, FieldRef) {
  if (const auto customer = Find<CustVc>(account.CustCode)) account.CustName = customer->Name;
}

void TakeInterestCode(IntRateVc &rate, const IntRateVc &, FieldRef) {
  if (const auto code = Find<IntCodeVc>(rate.Code)) rate.Name = code->Name;
}

} // namespace

// The array is static because the returned span only points into it. It is built on the first call
// and then kept.
std::span<const RegisterRules> InterestRules() {
  static const RegisterRules rules[] = {
      Rules<CustAccVc>{.typed = TakeCustomer, .typedFields = {&CustAccVc::CustCode}},
      Rules<IntRateVc>{.typed = TakeInterestCode, .typedFields = {&IntRateVc::Code}},
  };
  return rules;
}

// Default values of new records in small registers of the ledger.
#include "ledger/door.h"
#include "ledger/records/newrecords.h"
#include "registers/AssetVc.h"
#include "registers/PayTermsVc.h"
#include "registers/ResRow1Vc.h"
#include "registers/ResRow2Vc.h"
#include "registers/ResRow3Vc.h"
#include "registers/ResRow4Vc.h"
#include "registers/ResRow5Vc.h"
#include "registers/ResRowVc.h"
#include "values/AccountKind.h"
#include "values/PaymentTermsKind.h"

namespace {

// One template serves all these registers, as each has a field SignClass. The captureless lambda
// sets it to income in a new record.
template <class T> Rules<T> ShownAsIncome() {
  return {.defaults = [](T &row) { row.SignClass = AccountKind::income; }, .typedFields = {&T::SignClass}};
}

// The amounts are blanked first, so the values assigned below stand whatever BlankAmounts has
// changed.
void BeginPaymentTerms(PayTermsVc &terms) {
  BlankAmounts(terms);
  terms.TermKind = PaymentTermsKind::normal;
  terms.TermDiscDays = -1;
}

} // namespace

// The caller gets a view of a static array, which stays valid after the return. A register that
// needs default values here gets its own entry in it.
std::span<const RegisterRules> LedgerSetupRules() {
  static const RegisterRules rules[] = {
      ShownAsIncome<ResRowVc>(),
      ShownAsIncome<ResRow1Vc>(),
      ShownAsIncome<ResRow2Vc>(),
      ShownAsIncome<ResRow3Vc>(),
      ShownAsIncome<ResRow4Vc>(),
      ShownAsIncome<ResRow5Vc>(),
      Rules<PayTermsVc>{.defaults = BeginPaymentTerms, .typedFields = {&PayTermsVc::TermKind}},
      Rules<AssetVc>{.defaults = BlankAmounts},
  };
  return rules;
}

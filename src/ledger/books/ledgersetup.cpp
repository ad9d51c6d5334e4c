// What new records of the ledger's small registers begin with.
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

template <class T> void ShowAsIncome(T &row) { row.SignClass = AccountKind::income; }

} // namespace

std::span<const RegisterRules> LedgerSetupRules() {
  static const RegisterRules rules[] = {
      Rules<ResRowVc>{.defaults = ShowAsIncome},
      Rules<ResRow1Vc>{.defaults = ShowAsIncome},
      Rules<ResRow2Vc>{.defaults = ShowAsIncome},
      Rules<ResRow3Vc>{.defaults = ShowAsIncome},
      Rules<ResRow4Vc>{.defaults = ShowAsIncome},
      Rules<ResRow5Vc>{.defaults = ShowAsIncome},
      Rules<PayTermsVc>{
          .defaults =
              [](PayTermsVc &terms) {
                BlankAmounts(terms);
                terms.TermKind = PaymentTermsKind::normal;
                terms.TermDiscDays = -1;
              },
      },
      Rules<AssetVc>{.defaults = BlankAmounts},
  };
  return rules;
}

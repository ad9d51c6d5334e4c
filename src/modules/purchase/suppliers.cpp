// Suppliers.
#include "blocks/LastNumbersBlock.h"
#include "ledger/records/deleting.h"
#include "ledger/records/numbers.h"
#include "messages/Purchases.h"
#include "messages/Records.h"
#include "modules/purchase/door.h"
#include "registers/POVc.h"
#include "registers/SuppStatVc.h"
#include "registers/SupplierVc.h"

namespace {

int ValidateSupplierCode(SupplierVc &supplier, const SupplierVc *, Occasion) {
  return supplier.Code.empty() ? SetFieldError(msg::EnterSupplier, &SupplierVc::Code) : 0;
}

// One order with OpenFlag set is enough, and the search ends there. A supplier without orders
// gives false.
bool HasOpenOrders(const SupplierVc &supplier) {
  for (auto &order : Walk(POVc::By::VECode, supplier.Code))
    if (order->OpenFlag) return true;
  return false;
}

bool MayDeleteSupplier(const SupplierVc &supplier, bool show) {
  // The orders are searched only if the supplier has no statistics, as && stops at the first
  // refusal.
  return MayDeleteUnless(Exists<SuppStatVc>(supplier.Code), show, msg::RecordHasStatistics) &&
         MayDeleteUnless(HasOpenOrders(supplier), show);
}

} // namespace

// `afterInsert` sets LastVECode once the supplier is stored, so a record that is begun but dropped
// does not change it here.
std::span<const RegisterRules> SupplierRules() {
  // Static, because the returned span only points to the array, which must outlive the call.
  static const RegisterRules rules[] = {
      Rules<SupplierVc>{
          .validate = ValidateSupplierCode,
          .afterInsert = [](SupplierVc &supplier,
                            Recid) { RememberedSettings<LastNumbersBlock>().LastVECode = supplier.Code; },
          .mayDelete = MayDeleteSupplier,
          .defaults = [](SupplierVc &supplier) { supplier.Code = NextSupplierCode(); },
          .typedFields = {&SupplierVc::Code},
      },
  };
  return rules;
}

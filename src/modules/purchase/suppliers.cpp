// Suppliers.
#include "blocks/LastNumbersBlock.h"
#include "ledger/numbers.h"
#include "modules/purchase/tables.h"
#include "registers/SupplierVc.h"

std::span<const RegisterRules> SupplierRules() {
  static const RegisterRules rules[] = {
      Rules<SupplierVc>{
          .afterInsert = [](SupplierVc &supplier,
                            Recid) { RememberedSettings<LastNumbersBlock>().LastVECode = supplier.Code; },
          .defaults = [](SupplierVc &supplier) { supplier.Code = NextSupplierCode(); },
      },
  };
  return rules;
}

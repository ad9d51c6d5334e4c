// Typing money that is taken in: the total holds the VAT.
#include "classes/cash.h"
#include "modules/cashregister/cash.h"
#include "modules/cashregister/door.h"
#include "registers/CashInVc.h"
#include "windows/records/fields.h"

static void FieldStored(Window window, CashInVc &cash, FieldRef field, bool changed) {
  if (!changed || (field != &CashInVc::Total && field != &CashInVc::VATCode)) return;
  SetField(window, &CashInVc::VATSum, VatInTakings(cash));
  SetField(window, &CashInVc::NetSum, cash.Total - cash.VATSum);
}

std::span<const WindowRules> CashWindowRules() {
  static const WindowRules rules[] = {WindowRulesFor<CashInVc>{.windowClass = CLInDClass, .fieldStored = FieldStored}};
  return rules;
}

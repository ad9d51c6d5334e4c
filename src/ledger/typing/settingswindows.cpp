// Fields that the windows of settings fill in by themselves.
#include "blocks/CurrencyBlock.h"
#include "classes/settings.h"
#include "ledger/door.h"
#include "values/Rounding.h"
#include "windows/records/fields.h"
#include "windows/window/events.h"

namespace {

// A new currency is rounded to 2 decimals, as nearly all currencies have cents. A row without a name is new.
void CurrencyStored(Window window, const WithoutRecord &, FieldRef field, bool changed) {
  if (!changed || !(field == &CurrencyBlock::CurrencyCode)) return;
  if (const CurrencyBlock &currency = ShownRows<CurrencyBlock>(window)[field.row]; currency.Name.empty())
    SetCell(window, field.row, &CurrencyBlock::CurrencyRounding, Rounding::twoDecimals);
}

} // namespace

std::span<const WindowRules> SettingsWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<WithoutRecord>{.windowClass = CurrenciesClass, .fieldStored = CurrencyStored},
  };
  return rules;
}

/*
 * Tests the planned delivery of an order against a selected range, reading both as text, date or
 * number according to the company's setting.
 */
#include "reports/asked.h"

#include "blocks/PlanDelBlock.h"
#include "core/storedtexts.h"
#include "database/records/records.h"
#include "values/PlannedDeliveryKind.h"

bool PlannedDeliveryInRange(std::string_view planned, std::string_view range) {
  const auto [from, to] = SplitRange(range);
  const auto date = [](std::string_view text) { return text.empty() ? tLongDate() : TextToDate(text); };
  // An empty text becomes -1 rather than 0, so a missing number stays distinct from an entered 0.
  const auto number = [](std::string_view text) { return text.empty() ? -1 : M4ValToInt(StoredAmount(text)); };
  switch (Settings<PlanDelBlock>().PlanDelKind) {
  case PlannedDeliveryKind::text: return IsInRange(planned, range);
  case PlannedDeliveryKind::date: return DateInRange(date(planned), date(from), date(to));
  default: return IsInRange(number(planned), IntRange{number(from), number(to)});
  }
}

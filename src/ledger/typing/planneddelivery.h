// When orders and purchase orders are to be delivered is a text, which the company may want to be a date or a number.
#pragma once

#include "blocks/PlanDelBlock.h"
#include "database/records/records.h"
#include "definitions/fieldtypes.h"
#include "values/PlannedDeliveryKind.h"

// So that planned deliveries can be sorted and compared.
inline Str<10> InCompanyForm(const Str<10> &typed) {
  const auto written = [&](auto value, FieldType type) {
    Str2Field(&value, type, 0, typed);
    const FormatSettings before = formats;
    formats.fourDigitYear = 1; // it tells the order of the date when the company's has changed
    const Str<10> text(Field2Str(&value, type));
    formats = before;
    return text;
  };
  switch (Settings<PlanDelBlock>().PlanDelKind) {
  case PlannedDeliveryKind::date: return written(tLongDate(), ftDate);
  case PlannedDeliveryKind::number:
  case PlannedDeliveryKind::wholeNumber: return written(std::int32_t(), ftNumber);
  default: return typed;
  }
}

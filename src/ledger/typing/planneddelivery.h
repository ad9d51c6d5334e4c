// The planned delivery of orders and purchase orders is a text. The company can choose that it has to be a date or a
// number.
#pragma once

#include "blocks/PlanDelBlock.h"
#include "database/records/rules.h"
#include "definitions/wholetexts.h"
#include "messages/Editing.h"
#include "values/PlannedDeliveryKind.h"

inline FieldType PlannedDeliveryType() {
  switch (Settings<PlanDelBlock>().PlanDelKind) {
  case PlannedDeliveryKind::date: return ftDate;
  case PlannedDeliveryKind::number:
  case PlannedDeliveryKind::wholeNumber: return ftNumber;
  default: return ftText;
  }
}

inline bool IsInCompanyForm(const Str<10> &planned) {
  return TakesWholeText(PlannedDeliveryType(), static_cast<int>(planned.capacity), planned, DateForm::typed);
}

inline Str<10> InCompanyForm(const Str<10> &typed) {
  const FieldType type = PlannedDeliveryType();
  if (type == ftText || typed.empty() || !IsInCompanyForm(typed)) return typed;
  const auto written = [&](auto value) {
    Str2Field(&value, type, 0, typed);
    const FormatSettings before = formats;
    // The date is stored as text: with four digits, the year is recognised in any date format.
    formats.fourDigitYear = 1;
    const Str<10> text(Field2Str(&value, type));
    formats = before;
    return text;
  };
  return type == ftDate ? written(tLongDate()) : written(std::int32_t());
}

// If the company requires a date or a number, refuses any other text. A text that is already stored is accepted.
template <class T> int CheckPlannedDelivery(const T &order, const T *stored) {
  if ((stored && stored->PlanDel == order.PlanDel) || IsInCompanyForm(order.PlanDel)) return 0;
  const int message = PlannedDeliveryType() == ftDate ? msg::NotADay : msg::NotANumber;
  return SetFieldError(message, &T::PlanDel, " " + order.PlanDel.str());
}

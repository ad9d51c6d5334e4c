// A value for a report or a text file. Its field type decides how it is shown: an m4val has two decimals unless another
// type is given, as in {row.Quant, ftDec3}.
//
// A FieldValue only has a pointer to the value, so it must not outlive the call that it is passed to.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "definitions/fieldtypes.h"

#include <concepts>
#include <optional>

class FieldValue {
public:
  FieldValue(const m4val &amount, FieldType type = ftAmount) : FieldValue(&amount, type) {}
  FieldValue(const std::int32_t &number, FieldType type = ftNumber) : FieldValue(&number, type) {}
  FieldValue(const std::int16_t &number, FieldType type = ftInt) : FieldValue(&number, type) {}
  FieldValue(const tLongDate &date, FieldType type = ftDate) : FieldValue(&date, type) {}
  FieldValue(const TimeStamp &stamp, FieldType type = ftStamp) : FieldValue(&stamp, type) {}
  template <std::convertible_to<std::string_view> Text>
  FieldValue(const Text &text, FieldType type = ftText) : text_(text), type_(type) {}
  FieldValue(const void *data, FieldType type) : data_(data), type_(type) {}

  FieldType type() const { return type_; }
  // Points to the number, date or other value. Null if the constructor was given a text.
  const void *data() const { return data_; }
  // The text itself, if it is shown unchanged: long reports need not copy it.
  std::optional<std::string_view> asItIs() const {
    return !data_ && type_ == ftText ? std::optional(text_) : std::nullopt;
  }
  str255 shown() const {
    if (data_) return Field2Str(data_, type_);
    const str255 text = text_;
    return type_ == ftText ? text : Field2Str(&text, type_);
  }

private:
  const void *data_ = nullptr;
  std::string_view text_;
  FieldType type_;
};

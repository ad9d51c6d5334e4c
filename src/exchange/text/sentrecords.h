// Fills in the missing fields of records that other programs send, as a command or in a text file. It works as if a
// user typed the sent fields into a window: the business rules fill in others, such as the price of an item (`typed` in
// database/records/rules.h). Sent values are never changed.
#pragma once

#include "exchange/text/layouts.h"

// The fields of a register, prepared once for all records that are sent.
class SentForm {
public:
  using Fields = std::vector<const FieldDesc *>;

  explicit SentForm(Register number);

  bool isListed(const FieldDesc &field, bool inRows) const { return (inRows ? listedInRows_ : listed_)[field.offset]; }
  // The fields of the record that another program can send.
  const Fields &fields() const { return fields_; }
  const Fields &fieldsOfRows(int kind);
  // A new row of that kind, as it is before a user types into it.
  const std::byte *newRow(std::int16_t kind);

  const Register number;
  const RecordDesc &desc;
  const std::span<const FieldPlace> typedFields;

private:
  std::vector<bool> listed_, listedInRows_; // whether `typedFields` has the field at this offset
  Fields fields_, ofRows_;                  // ofRows_: for the kind of rows in the last call of fieldsOfRows()
  std::int16_t newKind_ = 0;
  std::vector<std::byte> newRow_; // a new row of the kind newKind_
};

// Fills in the fields of `record` that were not sent. If the record exists already, only fields that depend on a
// changed value are filled in, such as the price after the item has changed. Returns false, and fills in nothing, if
// the record is approved or must not be changed.
bool TypeSentRecord(SentForm &form, void *record, const SentFields &sent);

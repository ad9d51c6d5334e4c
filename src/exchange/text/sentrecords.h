// Fills in the missing fields of records that other programs send, as a command or in a text file. It works as if a
// user typed the sent fields into a window: the business rules fill in others, such as the price of an item (`typed` in
// database/records/rules.h). Sent values are never changed.
#pragma once

#include "exchange/text/layouts.h"

// The fields of a register. They are looked up only once, and then used for every record that another program sends.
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
  const std::span<const FieldPlace> typedFields; // business rules use them to fill in other fields

private:
  // By the offset of a field: whether `typedFields` has it.
  std::vector<bool> listed_, listedInRows_;
  // What fields(), fieldsOfRows() and newRow() returned last. This is kept, as the next row usually has the same kind.
  Fields fields_, ofRows_;
  std::int16_t newKind_ = 0;
  std::vector<std::byte> newRow_;
};

// Enters the fields that another program has sent as if a user typed them: business rules then fill in the others.
// Returns false if this is not allowed, as in an approved document.
bool TypeSentRecord(SentForm &form, void *record, const SentFields &sent);

// Fills in records that other programs send, by text command or text file, as if a user had typed them: each field that
// was sent is put into a new record, and the rules of the register fill in what follows from it (`typed` in
// database/records/rules.h). They do not change what was sent. docs/text-commands.md explains this to the authors of
// such programs.
#pragma once

#include "exchange/text/layouts.h"

// The fields of a register, prepared once for all records that are sent.
class SentForm {
public:
  using Fields = std::vector<const FieldDesc *>;

  explicit SentForm(Register number);

  bool isListed(const FieldDesc &field, bool inRows) const { return (inRows ? listedInRows_ : listed_)[field.offset]; }
  // The fields that a text can have.
  const Fields &fields() const { return fields_; }
  const Fields &fieldsOfRows(int kind);
  // A new row of that kind, as it is before a user types into it.
  const std::byte *newRow(std::int16_t kind);

  const Register number;
  const RecordDesc &desc;
  const std::span<const FieldPlace> typedFields;

private:
  std::vector<bool> listed_, listedInRows_; // whether `typedFields` has the field at this offset
  Fields fields_, ofRows_;                  // ofRows_ has the fields of the kind that was asked for last
  std::int16_t newKind_ = 0;
  std::vector<std::byte> newRow_; // a new row of the kind newKind_
};

// Types the fields that a text has filled into `record`, so that the rules fill in the others. If the record exists
// already, only fields with a new value are typed. Returns false if nothing was typed, since the record is approved or
// must not be replaced.
bool TypeSentRecord(SentForm &form, void *record, const SentFields &sent);

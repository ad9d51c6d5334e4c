// Records that other programs send, by text command or text file. They become what they would be if somebody had typed
// them: each field that was sent is put into a new record, and the rules of the register say what follows (`typed` in
// database/records/rules.h). What was sent stays. docs/text-commands.md tells it to those who send.
#pragma once

#include "exchange/text/layouts.h"

// What there is to know of a register before any of its records is typed.
class SentForm {
public:
  using Fields = std::vector<const FieldDesc *>;

  explicit SentForm(Register number);

  bool isListed(const FieldDesc &field, bool inRows) const { return (inRows ? listedInRows_ : listed_)[field.offset]; }
  // The fields that a text can have.
  const Fields &fields() const { return fields_; }
  const Fields &fieldsOfRows(int kind);
  // A row of that kind, before anything is typed.
  const std::byte *newRow(std::int16_t kind);

  const Register number;
  const RecordDesc &desc;
  const std::span<const FieldPlace> typedFields;

private:
  std::vector<bool> listed_, listedInRows_; // in `typedFields`, by offset
  Fields fields_, ofRows_;                  // those of the last kind: most rows are of the same one
  std::int16_t newKind_ = 0;
  std::vector<std::byte> newRow_; // of that kind
};

// A record that has been read, by what its text has filled. One that exists is replaced: then only what differs was typed,
// and what is empty now was emptied. False: it stays as it was read, since it is approved or will be left alone.
bool TypeSentRecord(SentForm &form, void *record, const SentFields &sent);

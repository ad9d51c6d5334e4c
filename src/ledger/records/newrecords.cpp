/*
 * Changes fields of any register's record through an untyped pointer, at offsets from the tables
 * that describe the registers.
 */
#include "ledger/records/newrecords.h"

#include "database/records/session.h"
#include "ledger/records/documentkinds.h"
#include "ledger/records/numbers.h"

void TakeNumberAway(Register number, void *document) {
  // -1 means that there is no number yet: CheckNumber and GiveNextNumber draw one when they find
  // it.
  const std::int32_t serial =
      runMode == RunMode::local ? NextSerialNumber(number, GetRecordDate(number, document)) : -1;
  std::memcpy(static_cast<std::byte *>(document) + FindDocumentKind(number)->serial, &serial, sizeof serial);
}

void BlankAmounts(Register number, void *record) {
  const m4val blank = m4val::blank();
  for (const FieldDesc &field : DescribeRecord(number).fields)
    if (IsAmountType(field.type)) std::memcpy(static_cast<std::byte *>(record) + field.offset, &blank, sizeof blank);
}

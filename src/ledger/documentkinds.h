// What the rules that serve every numbered document know about each kind.
#pragma once

#include "core/date.h"
#include "definitions/descriptions.h"

enum class LockGroup { none, ledger, subLedger };

struct DocumentKind {
  Register number = 0;
  BlockNumber series = 0; // settings block with its number series, 0: it has none
  // Places in the record, -1 for none.
  int serial = -1;
  int date = -1; // that chooses the series and is tested against the lock date
  int approved = -1;
  LockGroup lock = LockGroup::none;
  // Where the company and the user say which series they prefer, -1 for none: places in block 132 and register 44.
  int companyStart = -1, userStart = -1;
};

const DocumentKind *FindDocumentKind(Register number); // null for a register without documents
std::span<const DocumentKind> DocumentKinds();

BlockNumber SeriesBlockOfRegister(Register number);             // 0 for none
tLongDate GetRecordDate(Register number, const void *document); // empty for other registers

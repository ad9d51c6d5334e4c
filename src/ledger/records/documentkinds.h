// The kinds of numbered documents. Code that works for all of them finds here their fields, number series and lock
// dates.
#pragma once

#include "blocks/LastNumbersBlock.h"
#include "registers/UserVc.h"

#include <span>

enum class LockGroup { none, ledger, subLedger };

struct DocumentKind {
  Register number = 0;
  BlockNumber series = 0; // the settings with its number series; 0 for none
  LockGroup lock = LockGroup::none;
  // Where the record has these fields (offsets); -1: it has no such field.
  int serial = -1;
  int date = -1;     // the date that selects the number series, and that must not be locked
  int approved = -1; // OKFlag, which is set when the document is approved
  // The company or a user can choose the number series for new documents, by any number in it. These are the fields
  // with this number.
  std::int32_t LastNumbersBlock::*companyStart = nullptr;
  std::int32_t UserVc::*userStart = nullptr;
};

std::span<const DocumentKind> DocumentKinds();
const DocumentKind *FindDocumentKind(Register number); // null if the records are not documents

BlockNumber SeriesBlockOfRegister(Register number); // 0 if it has no number series
// The date of a document. Empty if the records of the register are not documents: an account has no date.
tLongDate GetRecordDate(Register number, const void *document);
bool IsApproved(Register number, const void *document); // false for documents that need no approval

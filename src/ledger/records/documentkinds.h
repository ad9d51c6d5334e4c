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
  // Offsets of fields in the record, -1 for none.
  int serial = -1;
  int date = -1;     // decides which number series is used, and whether a lock date stops the document
  int approved = -1; // OKFlag, for documents that enter the ledger or the stock when they are approved
  // With several number series, the company and each user can choose one: these fields have a number from the chosen
  // series.
  std::int32_t LastNumbersBlock::*companyStart = nullptr;
  std::int32_t UserVc::*userStart = nullptr;
};

std::span<const DocumentKind> DocumentKinds();
const DocumentKind *FindDocumentKind(Register number); // null for a register without documents

BlockNumber SeriesBlockOfRegister(Register number);             // 0 if it has no number series
tLongDate GetRecordDate(Register number, const void *document); // empty if the register has no documents
bool IsApproved(Register number, const void *document);         // false for documents that need no approval

// Records as people and other programs write them into text files. What was not understood to its end is left out, and what
// may surprise its user is told at the end of the import: codes that nothing has, texts that were cut.
//
//   while (importFile.nextRecord())
//     if (incoming.read(form, number, record)) StoreImportedRecord(...), incoming.stored(number, record);
//
// A backup holds what was stored, and is taken as it is.
#pragma once

#include "core/date.h"
#include "exchange/import/mentions.h"
#include "exchange/import/unknowncodes.h"

#include <vector>

class TextForm;

class IncomingRecords {
public:
  // Into an empty record. False: it is left out, and will be told.
  bool read(const TextForm &form, Register number, void *record);
  bool accepts(Register number, const void *record); // that was read from the line at hand
  // A code that was cut may be that of another record, stored or in this file. False: it is left out, and will be told.
  bool hasOwnCode(Register number, const void *record);
  // A line of settings or of another kind. False: a number or date in it could not be read.
  bool isRead();
  void noteCut(std::string_view name); // what was read last, when texts of it did not fit
  void stored(Register number, const void *record) { codes_.add(number, record); }
  void tell() const;

private:
  Mentions linesRepeated() const;

  // Balances and statistics have room for a bit more than a century of months.
  static constexpr int mostYearsAhead = 50;

  const int lastYear_ = Today().year + mostYearsAhead;
  std::int64_t line_ = 0; // on which the record begins that is being read
  Mentions unread_, withoutCode_, codesTaken_, farDates_, withoutDate_, cut_;
  // The codes of all records with their lines, each code as a number that no other has. A large file has many, so they are
  // only compared at the end.
  std::vector<std::pair<std::size_t, std::int64_t>> keys_;
  UnknownCodes codes_;
};

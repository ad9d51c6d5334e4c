// Checks the records of text files that people or other programs have written. A record that cannot be read completely
// is left out. At the end of the import, messages list the records that were left out, codes that do not exist, and
// texts that were cut off.
//
//   while (importFile.nextRecord())
//     if (incoming.read(form, number, record)) StoreImportedRecord(...), incoming.stored(number, record);
//
// The records of a backup are not checked: this program has written them.
#pragma once

#include "core/date.h"
#include "exchange/import/mentions.h"
#include "exchange/import/unknowncodes.h"

#include <vector>

class TextForm;

class IncomingRecords {
public:
  // Reads a record from the file into `record`, which has to be empty. Returns false if the record must not be stored.
  // The message at the end of the import then names it.
  bool read(const TextForm &form, Register number, void *record);
  // Like `read`, for a record that the caller has already read from the current line.
  bool accepts(Register number, const void *record);
  // Returns false if the code of the record was too long, and the code that is left after cutting it off belongs to
  // another record. The caller must not store the record then: the message at the end of the import names it.
  bool hasOwnCode(Register number, const void *record);
  // For a line that is no record, such as one of settings. Returns false if a number or date in it could not be read.
  bool isRead();
  // Call this after reading a line. If a text in it was too long and was cut off, the message at the end names `name`.
  void noteCut(std::string_view name);
  void stored(Register number, const void *record) { codes_.add(number, record); }
  void tell() const;

private:
  Mentions linesRepeated() const;

  // Records that are dated further ahead are left out: tables of monthly figures hold only a bit more than a century.
  static constexpr int mostYearsAhead = 50;

  const int lastYear_ = Today().year + mostYearsAhead;
  std::int64_t line_ = 0; // line in the file where the current record begins
  Mentions unread_, withoutCode_, codesTaken_, farDates_, withoutDate_, cut_;
  // For each record, a hash of its main key, and its line in the file. At the end of the import, equal hashes show
  // which records are twice in the file.
  std::vector<std::pair<std::size_t, std::int64_t>> keys_;
  UnknownCodes codes_;
};

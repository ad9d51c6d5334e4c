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
  // Checks a record that the caller has already read from the current line. Returns false if it must not be stored.
  bool accepts(Register number, const void *record);
  // Returns false if the record must not be stored: its code was cut off, and now belongs to another record.
  bool hasOwnCode(Register number, const void *record);
  bool isRead();                       // false: a number or date that was just read makes no sense
  void noteCut(std::string_view name); // if a text was too long, a message will show `name`
  void stored(Register number, const void *record) { codes_.add(number, record); }
  void tell() const;

private:
  Mentions linesRepeated() const;

  // How many years ahead a record may be dated. Records with later dates are left out, as a table of monthly totals has
  // room for only a bit more than a century.
  static constexpr int mostYearsAhead = 50;

  const int lastYear_ = Today().year + mostYearsAhead;
  std::int64_t line_ = 0; // line in the file where the current record begins
  Mentions unread_, withoutCode_, codesTaken_, farDates_, withoutDate_, cut_;
  // For each record, a hash of its main key, and its line in the file. At the end of the import, equal hashes show
  // which records are twice in the file.
  std::vector<std::pair<std::size_t, std::int64_t>> keys_;
  UnknownCodes codes_;
};

// Reads the text files that programs exchange: lines of fields that end in a TAB. docs/text-files.md tells the form.
//
//   ImportReader file;
//   if (file.open(path))
//     while (file.nextRecord()) Use(file.field());
//
// Whatever stands in a file, fields are texts that fit a field, and what is not there is empty.
#pragma once

#include "core/namelist.h"
#include "core/text.h"
#include "definitions/descriptions.h"
#include "exchange/text/doubtfulamounts.h"

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <optional>
#include <string>
#include <vector>

class ImportReader {
public:
  bool open(const std::filesystem::path &file);
  void openText(std::string_view text); // which has to stay until it is read
  void restart();                       // an open file, before its first line

  // What people and other programs write, until told otherwise: texts may be in UTF-8, and spreadsheets put fields into
  // quotation marks. Ovrin's own files have texts that look like those: in them every line that holds something ends in a
  // TAB.
  void readAsOthersWrite(bool on = true) { fromOthers_ = on; }
  bool isUtf16() const; // nothing of it can be read
  bool isOwnFile() { return fromOthers_ && !hasOpenLines(); }

  // ---- lines. The first call goes to the first one.
  bool nextLine();        // false: the end
  bool holdsData() const; // something else than TABs
  bool nextRecord() { return nextLine() && holdsData(); }

  std::int64_t lineNumber() const { return lineNumber_; } // from 1
  // Those in which a disk has left a hole: zeros, in place of whatever else stood there.
  const std::vector<std::int64_t> &linesWithHoles() const { return linesWithHoles_; }
  bool hasHoleSince(std::int64_t line) const { return !linesWithHoles_.empty() && linesWithHoles_.back() >= line; }

  // ---- fields of the line
  std::string_view field(); // the next one, good until the next call; empty when the line has no more
  bool atLineEnd() const { return next_ >= line_.size(); }
  std::string_view restOfLine();
  void rereadLine() { next_ = 0; }

  void stop() { ended_ = true; } // the user has broken off: as if the file ended here
  bool atEnd() const { return ended_; }
  bool wasEmpty() const { return ended_ && !foundText_; }
  bool lineWasEnded() const { return lineEnded_; } // false: the file ended within it

  str255 name; // of the file, without its folder

  // The texts come from a machine with the other character set.
  bool foreignCharacters = false;
  // It is a backup by a program that leaves out no field: what is empty there was empty.
  bool hasAllFields = false;

  NameList linesLackingLetters; // that our character set lacks: "?" stands for them

  // The fields of the record that did not take all of their text (fields.h), for those who refuse what they cannot read.
  // The gravest stand first: of a number, a date or an account something else was understood, and a code that was cut may
  // be another one. A name is only shorter.
  struct Unread {
    enum Gravity { name, code, value };

    const FieldDesc *field;
    str255 text;
    int row = -1; // none
    std::int64_t line = 0;

    Gravity gravity() const;
  };
  std::vector<Unread> unread;
  void noteUnread(const FieldDesc &field, std::string_view text);
  bool isMisread() const { return !unread.empty() && unread.front().gravity() == Unread::value; }

  int row = -1;                          // of the record, that is being read
  std::vector<const FieldDesc *> filled; // the fields of the record, without those of its rows, that had a text
  std::vector<std::vector<const FieldDesc *>> filledInRows;
  bool lacksFields = false; // a line of the record ended before its last field
  // The dates of the record, without those of its rows, as they are written.
  std::vector<std::pair<const FieldDesc *, std::string>> days;
  void beginRecord(); // forgets what was known of the last one

  DoubtfulAmounts doubtfulAmounts; // of the file

  std::int64_t position() const { return loaded_ - static_cast<std::int64_t>(piece_.size()); }
  std::int64_t size() const { return size_; }

private:
  void begin(std::int64_t size);
  void beginFile();
  bool load();
  bool hasOpenLines(); // that hold something, and end in no TAB
  bool isInQuotedField();
  std::optional<std::string> quotedField();

  std::filesystem::path path_;
  std::ifstream file_;
  std::vector<char> buffer_;
  std::string_view piece_; // loaded, and not yet in a line
  std::int64_t loaded_ = 0, size_ = 0, lineNumber_ = 0;
  bool lineFeeds_ = false;   // end lines, too
  bool afterReturn_ = false; // the last line ended in one, to which a line feed belongs
  bool fromOthers_ = false;
  std::optional<bool> hasOpenLines_; // once somebody had to know

  std::string line_;
  std::vector<std::int64_t> linesWithHoles_;
  std::size_t next_ = 0; // place in the line
  str255 converted_;
  bool ended_ = true, lineEnded_ = false, foundText_ = false;
};

// Reads the text files that programs exchange: lines of fields that end in a TAB. docs/text-files.md describes them.
//
//   ImportReader file;
//   if (file.open(path))
//     while (file.nextRecord()) Use(file.field());
//
// Whatever a file contains, field() returns at most 255 characters, and an empty text for a missing field.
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
  void openText(std::string_view text); // `text` must not be freed before it is read
  void restart();                       // goes back to the beginning of the open file

  // Call this for a file that may come from another program: texts may be in UTF-8, and fields in quotation marks, as
  // in spreadsheets.
  void readAsOthersWrite(bool on = true) { fromOthers_ = on; }
  bool isUtf16() const; // such a file cannot be read
  bool isOwnFile() { return fromOthers_ && !hasOpenLines(); }

  // ---- lines. The first call of nextLine() reads the first line.
  bool nextLine();        // returns false at the end of the file
  bool holdsData() const; // whether the line has anything but TABs
  bool nextRecord() { return nextLine() && holdsData(); }

  std::int64_t lineNumber() const { return lineNumber_; } // from 1
  // Lines in which a damaged disk has left a run of zeros in place of the text.
  const std::vector<std::int64_t> &linesWithHoles() const { return linesWithHoles_; }
  bool hasHoleSince(std::int64_t line) const { return !linesWithHoles_.empty() && linesWithHoles_.back() >= line; }

  // ---- fields of the line
  std::string_view field(); // the next field, valid until the next call; empty if the line has no more fields
  bool atLineEnd() const { return next_ >= line_.size(); }
  std::string_view restOfLine();
  void rereadLine() { next_ = 0; }

  void stop() { ended_ = true; } // the user has pressed Esc: the reader behaves as if the file ended here
  bool atEnd() const { return ended_; }
  bool wasEmpty() const { return ended_ && !foundText_; }
  bool lineWasEnded() const { return lineEnded_; } // false: the file ended within the line

  str255 name; // name of the file, without its folder

  // Set if the file was written on the other kind of machine (Windows or Macintosh), so that its letters must be
  // converted.
  bool foreignCharacters = false;
  // Set for a complete backup: an empty field stays empty, and no default is filled in.
  bool hasAllFields = false;

  NameList linesLackingLetters; // in these lines, "?" replaced letters that our character set lacks

  // A text in the file that its field could not take: a wrong number or date, or a text that was cut off.
  struct Unread {
    enum Gravity { name, code, value };

    const FieldDesc *field;
    str255 text;
    int row = -1; // -1: a field of the record itself
    std::int64_t line = 0;

    Gravity gravity() const;
  };
  std::vector<Unread> unread; // of the current record, the most serious ones first
  void noteUnread(const FieldDesc &field, std::string_view text);
  bool isMisread() const { return !unread.empty() && unread.front().gravity() == Unread::value; }

  int row = -1;                          // the row that is being read; -1: the record itself
  std::vector<const FieldDesc *> filled; // fields of the record itself, not of its rows, that had a text
  std::vector<std::vector<const FieldDesc *>> filledInRows;
  bool lacksFields = false; // a line of the record ended before its last field
  // The dates of the record itself, not of its rows, as the file writes them.
  std::vector<std::pair<const FieldDesc *, std::string>> days;
  void beginRecord(); // clears `unread` and the members after it, for the next record

  DoubtfulAmounts doubtfulAmounts; // amounts of the file that may have been misread, such as 1,250

  std::int64_t position() const { return loaded_ - static_cast<std::int64_t>(piece_.size()); }
  std::int64_t size() const { return size_; }

private:
  void begin(std::int64_t size);
  void beginFile();
  bool load();
  bool hasOpenLines(); // whether some lines with data do not end in a TAB
  bool isInQuotedField();
  std::optional<std::string> quotedField();

  std::filesystem::path path_;
  std::ifstream file_;
  std::vector<char> buffer_;
  std::string_view piece_; // loaded characters that have not been read into a line yet
  std::int64_t loaded_ = 0, size_ = 0, lineNumber_ = 0;
  bool lineFeeds_ = false;   // line feeds end lines, too
  bool afterReturn_ = false; // the last line ended in CR. If a line feed follows, it belongs to this line end
  bool fromOthers_ = false;
  std::optional<bool> hasOpenLines_; // empty until hasOpenLines() is called

  std::string line_;
  std::vector<std::int64_t> linesWithHoles_;
  std::size_t next_ = 0; // where the next field begins in line_
  str255 converted_;
  bool ended_ = true, lineEnded_ = false, foundText_ = false;
};

// The text file that a report or export writes: fields that end in a TAB, lines that end in CR LF.
//
// The file is written under another name in the same folder, and renamed when it is complete. So no other program finds
// an incomplete file, and a report that is broken off or cannot write leaves the previous file as it was.
#pragma once

#include "core/text.h"

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

// The name of the last section in the backup of a whole company. An incomplete backup does not have it.
constexpr std::string_view backupEnd = "tbend";

class TextFile {
public:
  enum Readers { asUsual, userAndGroup };
  Readers readers = asUsual; // who may read a new file; a file that replaces another keeps its permissions

  bool open(const std::filesystem::path &file); // false: it cannot be written to, or is a database
  // Completes this file and begins the next one. All files get their final names when the last one is complete. If one
  // of them fails, none gets its final name.
  bool openNext(const std::filesystem::path &file);
  void keepEarlierBackup() { keepsEarlier_ = true; } // an incomplete backup does not replace an earlier one
  void dropIfEmpty() { dropsEmpty_ = true; }         // no file is made when no text is written
  bool isOpen() const { return file_.is_open(); }

  void field(std::string_view text); // writes the text up to its first TAB or line end, then a TAB
  void text(std::string_view text);  // writes the whole text, without a TAB after it
  void endLine();

  void finish(bool whole); // call it at the end of a report; false: the report was broken off
  bool close();            // false: the file could not be written completely
  // Empty, or the path of an incomplete backup: it gets a name of its own, so that it does not replace the earlier
  // backup.
  const std::filesystem::path &partialBackup() const { return partialBackup_; }

private:
  void write(std::string_view bytes);
  bool flush();
  bool begin(const std::filesystem::path &file);
  std::filesystem::path placeFor(const std::filesystem::path &file);
  void end();

  std::ofstream file_;
  std::vector<std::filesystem::path> places_; // the names that the files get when they are complete
  std::string buffer_;                        // collects short texts, as writing each of them to the stream is slow
  std::size_t unsent_ = 0;                    // bytes written since the last call of SendToDisk
  bool finished_ = false, brokenOff_ = false, failed_ = false, isEmpty_ = true, dropsEmpty_ = false;
  bool keepsEarlier_ = false;
  std::filesystem::path partialBackup_;
};

// The file of the current report or export. When it cannot be opened or written, these functions break off the report
// and show a message.
extern TextFile outputFile;
void OpenOutputFile(std::string_view name); // a name as on Windows, such as C:\BANK\PAY.TXT (core/files.h)
void CloseOutputFile();
// Opens a file in the folder where the bank's program looks for payments. If there is a file with this `number`, uses
// the next number that is free.
void OpenOutboxFile(int number);

// The text up to its first TAB, LF, VT or CR: a field in a text file cannot contain these.
std::string_view CutAtControlChar(std::string_view text);

// An export sets this if its file needs the character set of DOS (code page 437). It is cleared when the export ends.
extern bool convertFileCodes;
// Convert a character to or from code page 437. One that the other set lacks becomes a plain letter or "?".
char ConvertToFileChar(char character);
char ConvertFromFileChar(char character);

// The text file that a run writes: fields that end in a TAB, lines that end in CR LF.
//
// Nobody ever finds half a file: it is written beside its place and moves there when it is complete. A run that is
// broken off or cannot write leaves what was there before.
#pragma once

#include "core/text.h"

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

// What a backup of a whole company ends with. One that lacks something does not.
constexpr std::string_view backupEnd = "tbend";

class TextFile {
public:
  enum Readers { asUsual, userAndGroup };
  Readers readers = asUsual; // of new files; one that is replaced leaves its mode to the next

  bool open(const std::filesystem::path &file); // never in the place of a database
  // The one before is complete, and waits beside its place for the last one: all of them come there, or none.
  bool openNext(const std::filesystem::path &file);
  void keepEarlierBackup() { keepsEarlier_ = true; } // beside it, unless the one that has been opened is whole
  void dropIfEmpty() { dropsEmpty_ = true; } // the one that has been opened: without any text it does not come about
  bool isOpen() const { return file_.is_open(); }

  void field(std::string_view text); // up to its first TAB or line end
  void text(std::string_view text);  // as it is
  void endLine();

  void finish(bool whole); // what was to be written, or one of several reports; not whole: it was broken off
  bool close();            // false: it could not be written completely
  // Where a backup is that lacks something and therefore did not take the place of an earlier one; else empty.
  const std::filesystem::path &partialBackup() const { return partialBackup_; }

private:
  void write(std::string_view bytes);
  bool flush();
  bool begin(const std::filesystem::path &file);
  std::filesystem::path placeFor(const std::filesystem::path &file);
  void end();

  std::ofstream file_;
  std::vector<std::filesystem::path> places_; // of the files that stand beside them; a device has none
  std::string buffer_;                        // a stream takes long over each of many short texts
  std::size_t unsent_ = 0;                    // bytes that the disk has not been asked to take
  bool finished_ = false, brokenOff_ = false, failed_ = false, isEmpty_ = true, dropsEmpty_ = false;
  bool keepsEarlier_ = false;
  std::filesystem::path partialBackup_;
};

// The one of the run that is under way. What goes wrong ends the run, and the user is told.
extern TextFile outputFile;
void OpenOutputFile(std::string_view name); // by its name in the program
void CloseOutputFile();
// In the folder where a bank's program fetches payments, as for BankOutboxFileName: the next name that no file has.
void OpenOutboxFile(int number);

// A text as it may stand in a field: its part before the first TAB, LF, VT or CR.
std::string_view CutAtControlChar(std::string_view text);

// Banks and accounting programs read and write the characters of DOS, code page 437. While this is on, texts are converted
// on the way, one byte for one: what the other side lacks becomes the plain letter, else a question mark. The body of an
// export or import switches it on, and it goes off when the run ends.
extern bool convertFileCodes;
char ConvertToFileChar(char character);
char ConvertFromFileChar(char character);

// Exports and imports as users start them, with the files in the test's folder.
#pragma once

#include "desk/charset.h"
#include "exchange/backup/door.h"
#include "exchange/import/door.h"
#include "exchange/import/import.h"
#include "support/company.h"

struct TextFiles {
  Company company;

  TextFiles() {
    exports.add(SectionExports());
    imports.add(TextImports());
  }

  // Runs the export, and returns the file that it has written.
  std::string exported(const RcVc &spec) {
    company.screen.dialogs.files = {"OUT.TXT"};
    currentRun = spec;
    currentRun.Media = Medium::textFile;
    RunExportJob();
    return company.screen.folder.read("OUT.TXT");
  }
  std::string backup() { return exported({.rn = 127}); }

  bool import(std::string_view text, int number = 0) {
    currentRun = {.rn = static_cast<std::int16_t>(number)};
    return ImportTextFile(company.screen.folder.write("IN.TXT", text));
  }
};

// Files as people read them: "|" for a TAB, "\n" for the end of a line, and letters in UTF-8.
inline std::string AsFile(std::string_view text) {
  std::string file;
  for (const char c : desk::FromUtf8(text)) file += c == '|' ? "\t" : c == '\n' ? "\r\n" : std::string(1, c);
  return file;
}
inline std::string AsRead(std::string file) {
  std::ranges::replace(file, '\t', '|');
  std::erase(file, '\r');
  return desk::ToUtf8(file);
}

// Fills every field of every register and settings block that a backup holds.
void FillCompany();

// A fresh company for a test, open and empty, with every register of language/:
//
//   class Posting : public testing::Test {
//     Company company;
//   };
//
// It has no rules until AddRules adds some, and no user is logged in. Its folder is deleted together with the object.
#pragma once

#include "database/engine/engine.h"
#include "database/records/database.h"
#include "database/records/rules.h"
#include "definitions/languagefile.h"
#include "support/desktop.h"
#include "support/messages.h"
#include "support/paths.h"

#include <stdexcept>

class Company {
public:
  Company() {
    static const std::string problem = LoadDefinitions(FindLanguageFile(BuiltFile("")));
    check(problem.empty(), problem);
    runMode = RunMode::standalone;
    CurrentSession() = {};
    ForgetRules();
    shownMessages.clear();
    messageReceiver = [](int number, std::string_view text) { shownMessages.push_back({number, std::string(text)}); };
    check(D4CreateDatabase(file_) == 0, "the file cannot be made");
    open();
  }
  ~Company() {
    CloseAllWindowsAndDb();
    ForgetRules();
    messageReceiver = {};
  }
  Company(const Company &) = delete;

  // Closes the company and opens it again, as when the program is restarted.
  void reopen() {
    check(CloseAllWindowsAndDb(), "a window does not close");
    open();
  }

  TestDesktop screen;

private:
  static void check(bool done, const std::string &what) {
    if (!done) throw std::runtime_error("no company for the test: " + what);
  }
  void open() {
    check(D4OpenDatabase(file_) == 0, "the file cannot be opened");
    check(InitDatabaseSession(), "the database cannot be used");
  }

  std::filesystem::path file_ = screen.folder / "COMPANY.ODB";
};

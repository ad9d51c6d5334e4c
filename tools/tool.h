// Common start of the tools that work on a company from the command line.
#pragma once

#include "app/program.h"
#include "app/wiring.h"
#include "core/needs.h"
#include "database/records/session.h"
#include "desk/charset.h"
#include "windows/frame/frame.h"

#include <cstdio>

// Loads the language file and all rules, and sends messages to the error output. False, after a message: there is no
// language file.
inline bool BeginTool() {
  if (const std::string problem = LoadLanguage(); !problem.empty()) {
    std::fprintf(stderr, "%s\n", problem.c_str());
    return false;
  }
  messageReceiver = [](int number, std::string_view text) {
    std::fprintf(stderr, "%s\n", desk::ToUtf8(GetLangText(number).str() + std::string(text)).c_str());
  };
  JoinTables();
  nobodyIsHere = true;
  runMode = RunMode::standalone;
  return true;
}

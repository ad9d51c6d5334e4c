// How the tools begin that work on a company from the command line.
#pragma once

#include "app/program.h"
#include "app/wiring.h"
#include "core/needs.h"
#include "database/records/session.h"
#include "desk/charset.h"
#include "windows/frame/frame.h"

#include <cstdio>

// With all rules, and with messages on the terminal. False: there is no language file, which has been said.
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

// What a job tells at its end, such as what it has left out. A client shows one message for each job, so all is said in one.
#pragma once

#include "definitions/language.h"
#include "output/needs.h"
#include "output/runs.h"

class ClosingMessage {
public:
  void add(int message, std::string_view names) { // nothing without names
    if (names.empty()) return;
    text_ += (first_ ? ". " + GetLangText(message).str() : "") + std::string(names);
    if (!first_) first_ = message;
  }
  void tell() const {
    if (first_) ShowErrorMessage(first_, text_);
  }
  void tellAsFailure() const { FailRun(first_, text_); }

private:
  int first_ = 0;
  std::string text_;
};

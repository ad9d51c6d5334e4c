// Reads texts, messages and value lists: a number, the name that the code calls it by, and the text in quotes.
//
//   messages Customers and sales documents
//
//   1164 OverCreditLimit "The customer's credit limit is exceeded" ; sales documents
//
// The name may be left out where no code needs it. docs/language.md tells more.
#pragma once

#include "definitions/compiler/languagebuilder.h"

#include <filesystem>

struct NamedText {
  int number;
  std::string name, text, note;
};

// A file of them.
struct TextGroup {
  std::string name; // of the file
  std::string title;
  std::vector<NamedText> texts;
};

// Of the language: each line has the English text and its own, both in quotes. They have to come before the texts.
void ReadTranslations(const std::filesystem::path &path, LanguageBuilder &builder, Faults &faults);

// The word that a file begins with tells what it holds: texts, messages or values.
std::vector<TextGroup> ReadTexts(const std::filesystem::path &language, std::string_view word, LanguageBuilder &builder,
                                 Faults &faults);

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

// The texts of one file.
struct TextGroup {
  std::string name; // name of the file, without .txt
  std::string title;
  std::vector<NamedText> texts;
};

// Reads the translations into one language. Each line has the English text and its translation, both in quotes. Call
// this before ReadTexts, which uses the translations.
void ReadTranslations(const std::filesystem::path &path, LanguageBuilder &builder, Faults &faults);

// Reads all files of the folder `word`, which is `texts`, `messages` or `values`. Each file begins with this word and a
// title, as in `messages Customers and sales documents`.
std::vector<TextGroup> ReadTexts(const std::filesystem::path &language, std::string_view word, LanguageBuilder &builder,
                                 Faults &faults);

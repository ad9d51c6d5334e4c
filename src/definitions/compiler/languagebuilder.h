// Puts together what the language file holds besides registers and windows: texts, value lists, menus, the lists that
// users choose from, and the constants of scripts.
#pragma once

#include "definitions/compiler/faults.h"
#include "definitions/language.h"

#include <map>

class LanguageBuilder {
public:
  // Texts come in UTF-8 and are kept in the character set of the language, which has to be in use.
  LanguageBuilder(Language &language, Faults &faults);

  std::string text(std::string_view utf8); // in the set of the language

  void constant(std::string_view name, int value); // what a name stands for in scripts
  std::optional<int> constant(std::string_view name) const;

  void langText(int number, std::string_view utf8);
  int langText(std::string_view utf8); // of a text that nobody calls by its number; 0 for an empty one

  void beginValues(int list);
  void value(int code, std::string_view utf8);

  Language &language;

private:
  void insert(int number, std::string text);

  Faults &faults_;
  std::map<std::string, int, std::less<>> numbers_; // of the texts that got one here
  int lastNumber_;
};

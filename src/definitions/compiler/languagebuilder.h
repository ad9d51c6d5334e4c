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

  bool isTranslated = false; // a text that its character set cannot hold is only noted, and shows ? there
  // From then on the text stands in the place of the English one, wherever that is.
  void translate(std::string_view english, std::string_view utf8);
  void tellUnusedTranslations();

  std::string translated(std::string_view english); // still in UTF-8
  std::string text(std::string_view utf8);          // translated, in the set of the language

  void constant(std::string_view name, int value); // what a name stands for in scripts
  std::optional<int> constant(std::string_view name) const;

  void langText(int number, std::string_view utf8);
  void tellTakenNumbers();             // when all texts with a number are there, and it is known which one is free
  int langText(std::string_view utf8); // of a text that nobody calls by its number; 0 for an empty one

  void beginValues(int list);
  void value(int code, std::string_view utf8);

  Language &language;

private:
  struct Translation {
    std::string utf8, text;
    Faults::Place place;
    bool used = false;
  };
  struct TakenNumber {
    int number;
    Faults::Place place;
  };

  std::string convert(std::string_view utf8);
  void insert(int number, std::string text);

  Faults &faults_;
  std::map<std::string, int, std::less<>> numbers_; // of the texts that got one here
  int lastNumber_;
  std::map<std::string, Translation, std::less<>> translations_;
  std::vector<TakenNumber> taken_;
};

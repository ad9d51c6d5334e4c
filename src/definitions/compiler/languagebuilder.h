// Builds all parts of the language file except registers and windows: texts, value lists, menus, the lists that users
// choose from, and the constants of scripts.
#pragma once

#include "definitions/compiler/faults.h"
#include "definitions/language.h"

#include <map>

class LanguageBuilder {
public:
  // Texts are passed in UTF-8, and stored in the character set of the language. ReadCharacters has to be called before.
  LanguageBuilder(Language &language, Faults &faults);

  // Whether the language is not English. Then a letter that its character set lacks does not stop the build: it becomes
  // a question mark, and a note names the text.
  bool isTranslated = false;
  // Every text equal to `english` that is added from now on is replaced by `utf8`.
  void translate(std::string_view english, std::string_view utf8);
  void tellUnusedTranslations();

  std::string translated(std::string_view english); // the translation, still in UTF-8
  std::string text(std::string_view utf8);          // the translation, in the character set of the language

  void constant(std::string_view name, int value); // defines a constant for scripts
  std::optional<int> constant(std::string_view name) const;

  void langText(int number, std::string_view utf8);
  // Reports each number that two texts have, and names a free one. So call it when all texts with numbers have been
  // added.
  void tellTakenNumbers();
  // Adds a text that has no number in the source, and returns the number that it gets. 0 for an empty text.
  int langText(std::string_view utf8);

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
  std::map<std::string, int, std::less<>> numbers_; // the numbers given to texts that have none in the source
  int lastNumber_;
  std::map<std::string, Translation, std::less<>> translations_;
  std::vector<TakenNumber> taken_;
};

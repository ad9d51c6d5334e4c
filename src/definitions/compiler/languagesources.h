// Reads and checks all of language/. langc makes the language file and the C++ headers from this.
#pragma once

#include "definitions/compiler/descriptionreader.h"
#include "definitions/compiler/listreader.h"
#include "definitions/compiler/textreader.h"
#include "definitions/compiler/windowsource.h"

class LanguageSources {
public:
  // `code` names the language, such as ENG. From then on, desk::FromUtf8 converts texts to its character set.
  LanguageSources(const std::filesystem::path &folder, std::string_view code, Faults &faults);

  Language language;
  DescriptionReader descriptions;
  std::vector<TextGroup> messages, texts, values;
  ListNames lists;
  std::vector<WindowSource> windows;

private:
  void takeDescriptions(LanguageBuilder &builder);
};

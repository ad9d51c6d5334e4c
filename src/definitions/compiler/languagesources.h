// All of language/, read and checked: what langc makes the language file and the headers from.
#pragma once

#include "definitions/compiler/descriptionreader.h"
#include "definitions/compiler/listreader.h"
#include "definitions/compiler/textreader.h"
#include "definitions/compiler/windowsource.h"

class LanguageSources {
public:
  // The language is named by its code, such as ENG; its character set is in use afterwards.
  LanguageSources(const std::filesystem::path &folder, std::string_view code, Faults &faults);

  Language language;
  DescriptionReader descriptions;
  std::vector<TextGroup> messages, texts, values;
  ListNames lists;
  std::vector<WindowSource> windows;

private:
  void takeDescriptions(LanguageBuilder &builder);
};

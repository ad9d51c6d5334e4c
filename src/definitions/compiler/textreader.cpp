/*
 * Reads the quoted texts of a language and hands them to the LanguageBuilder; ReadTexts also
 * returns them by file, with their names and notes. After a mistake both functions go on with the
 * next line, so one run can report several.
 */
#include "definitions/compiler/textreader.h"

#include "definitions/compiler/format.h"
#include "definitions/compiler/sourcefile.h"

#include <algorithm>

void ReadTranslations(const std::filesystem::path &path, LanguageBuilder &builder, Faults &faults) {
  ReadSource(path, faults, [&](std::string_view line, const std::string &) {
    const auto english = TakeText(line, faults);
    // The second text is tried only after the first was found, so a line without quotes is
    // reported once.
    const auto translated = english ? TakeText(line, faults) : std::nullopt;
    if (translated && line.empty())
      builder.translate(*english, *translated);
    else if (translated)
      faults.add(Format("`{}` is not understood", line));
  });
}

std::vector<TextGroup> ReadTexts(const std::filesystem::path &language, std::string_view word, LanguageBuilder &builder,
                                 Faults &faults) {
  const bool values = word == "values";
  std::vector<TextGroup> groups;
  for (const std::filesystem::path &path : SourcesIn(language / word)) {
    TextGroup &group = groups.emplace_back(TextGroup{.name = path.stem()});
    bool begun = false;

    ReadSource(path, faults, [&](std::string_view line, const std::string &note) {
      if (!begun) {
        begun = true;
        const bool right = TakeWord(line) == word;
        // Only value lists have a number here. The 0 for other files keeps `list` from being
        // empty, which would count as a mistake.
        const auto list = values ? TakeNumber(line) : 0;
        group.title = line;
        if (!right || !list)
          faults.add(Format("the first line has to tell what these are: `{}`",
                            values ? "values 204 Title" : Format("{} Title", word)));
        // Has to come before the first value of the file. Without a readable number the list
        // begins as 0 and reading goes on.
        if (values) builder.beginValues(list.value_or(0));
        return;
      }
      const auto number = TakeNumber(line);
      if (!number) return faults.add("a line begins with the number of the text");
      const std::string name(line.starts_with('"') ? "" : TakeWord(line));
      const auto text = TakeText(line, faults);
      if (!text) return;
      // The rest of the line is reported, but the text itself is still kept.
      if (!line.empty()) faults.add(Format("`{}` is not understood", line));
      for (const TextGroup &other : groups) // the messages of all files share one namespace
        if (!name.empty() && (&other == &group || word == "messages") &&
            std::ranges::count(other.texts, name, &NamedText::name))
          return faults.add(Format("there are two texts {}", name));
      // Comes after the check of the names, so a text with a duplicate name reaches neither the
      // builder nor the group.
      if (values)
        builder.value(*number, *text);
      else
        builder.langText(*number, *text);
      group.texts.push_back({*number, name, *text, note});
    });
  }
  return groups;
}

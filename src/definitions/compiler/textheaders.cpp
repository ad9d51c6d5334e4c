/*
 * Turns the texts, value lists and windows that were read from language/ into C++ headers of
 * constants. Text groups pass through Constants, which makes the aligned lines, and WriteHeader,
 * which adds the namespace and the file name; window classes and traits are put together directly.
 * Each finished header goes to WriteIfChanged as one whole text.
 */
#include "definitions/compiler/textheaders.h"

#include "definitions/compiler/format.h"
#include "definitions/compiler/headerwriter.h"

#include <algorithm>
#include <map>

namespace {

std::string Constants(const TextGroup &group, std::string_view type) {
  std::vector<std::string> lines;
  std::size_t width = 0;
  // Unnamed texts get a line here too, although it is left out below: lines[i] has to belong to
  // group.texts[i]. They count for the width as well.
  for (const NamedText &text : group.texts) {
    lines.push_back(Format("constexpr {} {} = {};", type, text.name, text.number));
    width = std::max(width, lines.back().size());
  }
  std::string constants;
  for (std::size_t i = 0; i < lines.size(); i++) {
    if (group.texts[i].name.empty()) continue;
    constants += lines[i] + std::string(width - lines[i].size(), ' ');
    constants += Format(" // \"{}\"\n", group.texts[i].text); // the header shows the text beside its number
  }
  return constants;
}

void WriteHeader(const TextGroup &group, std::string_view folder, std::string_view scope, std::string_view type,
                 const std::filesystem::path &generated) {
  std::string header = Format("// {}. Made from language/{}/{}.txt: change that, not this.\n#pragma once\n\n",
                              group.title, folder, group.name);
  // Only the value lists use std::int16_t, which needs this include.
  if (type != "int") header += "#include <cstdint>\n\n";
  header += Format("namespace {} {\n{}}\n", scope, Constants(group, type));
  WriteIfChanged(generated / folder / (group.name + ".h"), header);
}

} // namespace

void WriteTextHeaders(const LanguageSources &sources, const std::filesystem::path &folder) {
  // All messages go into the one namespace msg, which is why ReadTexts refuses the same name in
  // two message files. Each file of texts has a namespace of its own, such as
  // texts::CustomerOpenInvoices.
  for (const TextGroup &group : sources.messages) WriteHeader(group, "messages", "msg", "int", folder);
  for (const TextGroup &group : sources.texts) WriteHeader(group, "texts", "texts::" + group.name, "int", folder);
  for (const TextGroup &group : sources.values) WriteHeader(group, "values", group.name, "std::int16_t", folder);
  for (const TextGroup &group : sources.lists.groups)
    WriteHeader(group, "lists", group.name == "documents" ? "DocType" : "FormField", "int", folder);
  std::string order = "// Made from language/lists/backup.txt: change that, not this.\n#pragma once\n\n"
                      "#include <string_view>\n\nconstexpr std::string_view backupOrder =";
  // The compiler joins adjacent literals, so the names A and B become "A B ", with a space behind
  // each name.
  for (const std::string &name : sources.lists.backup) order += Format("\n    \"{} \"", name);
  WriteIfChanged(folder / "lists" / "backup.h", order + ";\n");
}

void WriteWindowHeaders(const std::vector<WindowSource> &windows, const std::filesystem::path &folder) {
  std::map<std::string, std::string> areas;
  // Windows from the same source file are gathered under its name without folder and extension, so
  // sales.txt gives classes/sales.h.
  for (const WindowSource &window : windows)
    areas[std::filesystem::path(window.place.file).stem()] +=
        Format("constexpr int {} = {};{}\n", window.className, window.number,
               window.title.empty() ? "" : " // " + window.title);
  for (const auto &[area, classes] : areas)
    WriteIfChanged(
        folder / "classes" / (area + ".h"),
        Format("// Window classes. Made from language/windows/{}.txt: change that, not this.\n#pragma once\n\n{}", area,
               classes));
  std::vector<TraitHolder> holders;
  // A holder only refers to the traits of its window. The loop must therefore not copy the window,
  // and `windows` has to outlive `holders`.
  for (const WindowSource &window : windows) holders.push_back({window.number, window.traits});
  WriteIfChanged(folder / "classes" / "traits.h",
                 "// Made from language/windows/: change those, not this.\n#pragma once\n\nnamespace WindowTrait {\n" +
                     TraitLists(WindowTraits, "int", holders) + "\n} // namespace WindowTrait\n");
}

// langc: makes the language file and the C++ headers from the sources in language/.
//
//   langc language build           reports mistakes in the sources with their place, and then ends with 1
//   langc language build mistakes  writes the mistakes to this file instead, for a build that shows them itself
//   langc language build SWE       only makes the language file of another language
#include "core/needs.h"
#include "definitions/compiler/format.h"
#include "definitions/compiler/headerwriter.h"
#include "definitions/compiler/languagesources.h"
#include "definitions/compiler/smalledition.h"
#include "definitions/compiler/textheaders.h"
#include "definitions/languagefile.h"
#include "definitions/languagewriter.h"
#include "definitions/layouts.h"

#include <algorithm>
#include <cstdio>

// The core needs these functions (core/needs.h). This tool has no users and no log.
str255 CurrentUserCode() { return {}; }
bool RunsAsServer() { return false; }
void ShowLogEntry(std::string_view) {}

namespace {

bool LooksLikeLanguage(std::string_view argument) {
  return argument.size() == 3 &&
         std::ranges::all_of(argument, [](char letter) { return letter >= 'A' && letter <= 'Z'; });
}

int TellLanguages(std::string_view asked) {
  std::string all;
  for (const std::string_view code : LanguageCodes) all += " " + std::string(code);
  std::fprintf(stderr, "There is no language %s. These are there:%s\n", std::string(asked).c_str(), all.c_str());
  return 1;
}

std::string LanguageFile(const Language &language, Faults &faults) {
  std::string problem;
  const std::string file = WriteLanguageFile(language, problem);
  if (!problem.empty()) faults.add(problem);
  return file;
}

} // namespace

int main(int count, char **arguments) {
  if (count < 3 || count > 4) {
    std::fprintf(stderr,
                 "langc <folder of the sources> <folder for what is made> [<language> or <file for mistakes>]\n");
    return 2;
  }
  const bool isOther =
      count == 4 && std::ranges::find(LanguageCodes, std::string_view(arguments[3])) != std::end(LanguageCodes);
  if (count == 4 && !isOther && LooksLikeLanguage(arguments[3])) return TellLanguages(arguments[3]);
  const std::string code = isOther ? arguments[3] : "ENG";
  const std::filesystem::path made = arguments[2], headers = made / "generated";
  Faults faults;
  std::string file, smallFile;
  const LanguageSources sources(arguments[1], code, faults);
  if (faults.list().empty()) {
    faults.at(arguments[1], 0);
    file = LanguageFile(sources.language, faults);
    smallFile = LanguageFile(SmallEdition(sources.language), faults);
  }

  const bool toFile = count == 4 && !isOther;
  std::FILE *report = toFile ? std::fopen(arguments[3], "w") : stderr;
  if (!report) return 2;
  for (const std::string &fault : faults.list()) std::fprintf(report, "%s\n", fault.c_str());
  if (toFile) std::fclose(report);
  if (!faults.list().empty()) return toFile ? 0 : 1;

  WriteIfChanged(made / ("LO" + code + ".WIN"), file);
  WriteIfChanged(made / "small" / ("LO" + code + ".WIN"), smallFile);
  for (const std::string &note : faults.notes()) std::printf("%s\n", note.c_str());
  if (isOther) return 0;
  WriteHeaders(sources.descriptions, headers);
  WriteIfChanged(
      headers / "registers" / "layoutmark.h",
      Format("// Made from language/: see LayoutMark.\n#pragma once\n\nconstexpr unsigned compiledLayout = {};\n",
             std::to_string(LayoutMark(sources.language))));
  WriteTextHeaders(sources, headers);
  WriteWindowHeaders(sources.windows, headers);
}

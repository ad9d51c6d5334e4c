// The documentation has to use the same names as the screen.
#include "definitions/compiler/windowdraft.h"
#include "support/paths.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>

namespace fs = std::filesystem;

namespace {

std::string ContentOf(const fs::path &file) {
  std::ostringstream content;
  content << std::ifstream(file).rdbuf();
  return content.str();
}

std::vector<std::string> Found(const std::string &text, const char *pattern) {
  const std::regex regex(pattern);
  std::vector<std::string> found;
  for (std::sregex_iterator match(text.begin(), text.end(), regex), end; match != end; ++match)
    found.push_back((*match)[1]);
  return found;
}

// A name without what menus add to it: the mark of the shortcut letter, and the dots of a command that opens a window.
std::string Plain(std::string name) {
  std::erase(name, '&');
  while (name.ends_with('.')) name.pop_back();
  return name;
}

// All names in language/: texts in quotation marks, choices such as [0 All, 1 Open], and fields that are shown with
// their name in the code.
std::set<std::string> NamesOnTheScreen() {
  std::set<std::string> names;
  for (const fs::directory_entry &entry : fs::recursive_directory_iterator(SourceFile("language"))) {
    if (entry.path().extension() != ".txt") continue;
    const std::string text = ContentOf(entry.path());
    for (const char *pattern : {R"re("([^"\n]*)")re", R"(\d+ ([^,\]\["\n]+)[,\]])", R"(\nfield (\w+))"})
      for (const std::string &name : Found(text, pattern)) names.insert(Plain(name));
    for (const std::string &field : Found(text, R"(\nfield (\w+))")) names.insert(NameAsCaption(field));
  }
  return names;
}

} // namespace

// Checks the names in quotation marks. "Payment reference: Prefix and number" means a field and a choice in it. Texts
// that users type, and the content of files, are written as code and not checked.
TEST(Pages, NameThingsAsTheScreenDoes) {
  const std::set<std::string> names = NamesOnTheScreen();
  std::vector<fs::path> pages = {SourceFile("README.md")};
  for (const char *folder : {"docs", "language/help"})
    for (const fs::directory_entry &entry : fs::directory_iterator(SourceFile(folder))) pages.push_back(entry.path());
  for (const fs::path &page : pages) {
    const bool isHelp = page.extension() == ".html";
    if (!isHelp && page.extension() != ".md") continue;
    std::string text = ContentOf(page);
    if (isHelp)
      std::ranges::replace(text, '\n', ' ');
    else
      text = std::regex_replace(text, std::regex("```[^`]*```|`[^`\n]*`"), "");
    for (const std::string &quoted :
         Found(text, isHelp ? "&ldquo;([^&]*(?:&amp;[^&]*)*)&rdquo;" : R"re("([^"\n]*)")re")) {
      const std::size_t colon = quoted.find(": ");
      const bool isKnown =
          names.contains(Plain(quoted)) ||
          (colon != quoted.npos && names.contains(quoted.substr(0, colon)) && names.contains(quoted.substr(colon + 2)));
      EXPECT_TRUE(isKnown) << page.filename() << ": \"" << quoted << '"';
    }
  }
}

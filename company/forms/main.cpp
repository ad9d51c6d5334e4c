// Writes the standard styles and forms to the end of DEFAULT.TXT, in place of the ones there: `ninja -C build forms`.
#include "page.h"

#include "../../tools/tool.h"
#include "core/services.h"
#include "database/records/database.h"
#include "desk/screenless/server_desktop.h"
#include "exchange/backup/backup.h"
#include "exchange/backup/sections.h"
#include "output/runs.h"
#include "output/textfile.h"
#include "output/writer.h"
#include "registers/StyleVc.h"

#include <fstream>
#include <random>
#include <sstream>

// Builds a scratch database with the styles and forms, writes it out as text sections and puts
// these in place of the end of the given file. `Sections` writes the styles first, and `main` cuts
// both texts at the first style section, so the styles must stay first. Carriage returns are
// dropped from both texts on reading.
static std::string Read(const std::filesystem::path &file) {
  std::string text = (std::stringstream() << std::ifstream(file).rdbuf()).str();
  std::erase(text, '\r');
  return text;
}

static std::string Sections(const std::filesystem::path &scratch) {
  outputFile.open(scratch);
  currentRun = {.Media = Medium::textFile};
  RepStart({});
  {
    SectionFile file;
    file.records(StyleVc::number);
    file.records(DocVc::number);
    ForEachOfBackup(
        [&](BlockNumber number) {
          if (BlockRows(number) && !FindBlockDesc(number)->fixed()) file.settings(number);
        },
        [](Register) {});
  }
  RepEnd();
  outputFile.close();
  return Read(scratch);
}

int main(int count, char **arguments) {
  if (count != 2) return std::fprintf(stderr, "makeforms <DEFAULT.TXT>\n"), 2;
  const auto server = desk::OpenServerDesktop();
  desktop = server.get();
  if (!BeginTool()) return 1;
  const auto scratch = std::filesystem::temp_directory_path() / ("forms" + std::to_string(std::random_device()()));
  std::filesystem::create_directory(scratch);
  CreateDatabase(scratch / "FORMS.ODB", [] {
    StoreStyles();
    StoreForms();
  });
  const std::string made = Sections(scratch / "FORMS.TXT"), before = Read(arguments[1]);
  CloseAllWindowsAndDb();
  std::filesystem::remove_all(scratch);
  if (!formsFit) return 1;

  // The line break before the name makes the search match only at the start of a line.
  const std::string first = '\n' + std::string(SectionName(StyleVc::number));
  // Opening the file empties it, so its old text is read before, and forms that do not fit end the
  // program before this line.
  std::ofstream file(arguments[1]);
  file << before.substr(0, before.find(first)) << made.substr(made.find(first));
  return file.flush() ? 0 : 1;
}

// newcompany NEW.ODB [TEXTFILE...]: makes a company as the New command of the program does, and reads text files into it.
// It ends with 0 when everything was read, with 1 when there is no company or a file cannot be opened, and with 3 when
// something in the files was not read or not stored, or does not agree with the damaged company that they come from,
// which it tells.
#include "tool.h"

#include "core/services.h"
#include "database/records/database.h"
#include "database/records/importcounts.h"
#include "database/records/scripts.h"
#include "desk/screenless/server_desktop.h"
#include "exchange/company.h"
#include "exchange/import/import.h"

#include <cstdio>

int main(int count, char **arguments) {
  if (count < 2 || arguments[1][0] == '-') {
    std::fprintf(stderr, "newcompany <new database> [<text file>...]\n");
    return 2;
  }
  const auto serverDesktop = desk::OpenServerDesktop();
  desktop = serverDesktop.get();
  if (!BeginTool()) return 1;
  runFailed = false;
  int missing = 0;
  bool isWhole = true;
  const auto lookAtImport = [&] { isWhole &= importCounts.isWhole(); };
  const auto readFiles = [&] {
    lookAtImport();    // of DEFAULT.TXT
    RunStartScripts(); // a backup may have registers that they describe
    for (int i = 2; i < count; i++) {
      currentRun = {};
      const bool isRead = ImportTextFile(arguments[i]);
      lookAtImport();
      if (isRead) continue;
      std::fprintf(stderr, "%s cannot be read\n", arguments[i]);
      missing++;
    }
  };
  if (!MakeCompany(arguments[1], readFiles)) {
    std::fprintf(stderr, "%s exists already, or cannot be made\n", arguments[1]);
    return 1;
  }
  CloseAllWindowsAndDb();
  return missing ? 1 : runFailed || !isWhole ? 3 : 0;
}

// newcompany NEW.ODB [TEXTFILE...]: makes a company as the program's New command does, and imports text files into it.
//
// The exit code is 0 if everything was imported, and 1 if the company could not be made or a file could not be opened.
// It is 3 if something in the files could not be read or stored, or if they come from a damaged company and lack
// records. The error output has the details.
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
    lookAtImport();    // checks the import of DEFAULT.TXT, which is done by now
    RunStartScripts(); // start scripts may describe registers that the backup has records of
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

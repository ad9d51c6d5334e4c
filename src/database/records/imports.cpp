#include "database/records/imports.h"

#include "core/namelist.h"
#include "core/userbreak.h"
#include "database/records/needs.h"
#include "database/records/records.h"
#include "database/records/takenfromfile.h"

#include <map>
#include <set>
#include <utility>
#include <vector>

bool textImportRuns = false, restoringBackup = false, sentByOthers = false, numberedHere = false;

namespace {
std::vector<std::function<void()>> workAtEnd;
std::map<int, std::set<std::string>> messagesAtEnd; // by message number; the texts are listed behind the message
std::set<Register> takenFromFile;
} // namespace

void TakeFromFile(Register number) {
  // Deletes the records only once, as the file can have several sections for the same register.
  if (takenFromFile.insert(number).second) DeleteAllRecords(number);
}
bool IsTakenFromFile(Register number) { return takenFromFile.contains(number); }

void AtImportEnd(std::function<void()> work) { workAtEnd.push_back(std::move(work)); }
void TellAtImportEnd(int message, std::string_view detail) { messagesAtEnd[message].emplace(detail); }

void DoWorkOfImport() {
  // If the user has stopped the import with Esc, the records that were read before are kept, and this work completes
  // them. OwnBreak makes the program forget that Esc was pressed, so that the work does not stop, too.
  const OwnBreak own;
  for (std::size_t i = 0; i < workAtEnd.size(); i++) {
    const auto work = workAtEnd[i]; // a copy: the work may add more work to the list
    work();
  }
  workAtEnd.clear();
  takenFromFile.clear();
}

void ShowMessagesOfImport(bool stored) {
  for (const auto &[message, details] : std::exchange(messagesAtEnd, {})) {
    NameList list;
    for (const std::string &detail : details) list.add(detail);
    if (stored) ShowErrorMessage(message, list.text());
  }
}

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
std::map<int, std::set<std::string>> messagesAtEnd; // the number of each message, and the names that it lists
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
  // Esc stops the import, but not the functions in `workAtEnd`: the records that were already imported need them.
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

#include "database/records/imports.h"

#include "core/needs.h"
#include "database/records/needs.h"

#include <map>
#include <set>
#include <vector>

bool textImportRuns = false, restoringBackup = false;

namespace {
std::vector<std::function<void()>> workAtEnd;
std::map<int, std::set<int>> messagesAtEnd; // with the texts that follow them
} // namespace

void AtImportEnd(std::function<void()> work) { workAtEnd.push_back(std::move(work)); }
void TellAtImportEnd(int message, int text) { messagesAtEnd[message].insert(text); }

void EndTextImport(bool stored) {
  for (std::size_t i = 0; stored && i < workAtEnd.size(); i++) {
    const auto work = workAtEnd[i]; // which may call for more of it
    work();
  }
  workAtEnd.clear();
  for (const auto &[message, texts] : std::exchange(messagesAtEnd, {})) {
    str255 list;
    for (const int text : texts)
      if (text) list += (list.empty() ? "" : ", ") + GetLangText(text).str();
    if (stored) ShowErrorMessage(message, list);
  }
}

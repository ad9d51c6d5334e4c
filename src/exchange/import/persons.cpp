#include "exchange/import/persons.h"

#include "core/namelist.h"
#include "core/services.h"
#include "database/records/records.h"
#include "database/records/session.h"
#include "exchange/backup/sections.h"
#include "exchange/import/import.h"
#include "exchange/sectionnames.h"
#include "ledger/users/users.h"
#include "output/questions.h"
#include "texts/ImportRights.h"
#include "windows/frame/access.h"
#include "windows/frame/frame.h"

#include <algorithm>
#include <array>
#include <set>

namespace {

bool HoldsPersons(std::string_view section) {
  constexpr std::string_view older[] = {"anv", "salesman", "signs1"};
  return section == SectionName(UserVc::number) || std::ranges::count(older, section) > 0;
}

// Nothing that could be meant for everybody.
bool GoesWithPersons(std::string_view section) {
  const std::array alone{SectionName(AccessVc::number), std::string_view("access"), std::string_view("format")};
  return std::ranges::count(alone, section) > 0;
}

// Those that the company has are left alone.
NameList NewPersonsAmongOthers() {
  std::set<std::string> codes;
  bool hasOthers = false;
  importFile.readAsOthersWrite();
  while (importFile.nextLine()) {
    if (!importFile.holdsData()) continue;
    const std::string section(importFile.field());
    if (section == backupBegin) return NameList();
    const bool arePersons = HoldsPersons(section);
    hasOthers |= !arePersons && !GoesWithPersons(section);
    while (importFile.nextRecord())
      if (arePersons) codes.insert(UpcasePStr(importFile.field()).str());
  }
  NameList persons;
  for (const std::string &code : codes)
    if (hasOthers && !Exists<UserVc>(decltype(UserVc::UserCode)(code))) persons.add(code);
  return persons;
}

} // namespace

bool AskAboutPersons() {
  const NameList persons = NewPersonsAmongOthers();
  importFile.restart();
  importBringsPersons = persons.empty() || CountRecords(UserVc::number) == 0 || currentRun.*HasAgreed;
  const bool isDecided = importBringsPersons || !MayImportRecordsOf(UserVc::number);
  if (isDecided || nobodyIsHere || ServingClient()) return true;
  const auto answer = M4AskYesNoCancel(GetLangText(texts::ImportRights::TakePersons).str() + persons.text());
  importBringsPersons = answer == desk::Answer::yes;
  currentRun.*HasAgreed = importBringsPersons; // for the server
  return answer != desk::Answer::cancel;
}

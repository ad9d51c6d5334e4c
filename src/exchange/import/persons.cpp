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
#include <optional>
#include <set>
#include <utility>

namespace {

// Describes a section of an import file that is about persons.
//   havePersons  true: it has persons; false: it has access groups, which limit what persons may do
//   haveRows     each of its records has rows
struct OfPersons {
  std::string_view name;
  bool havePersons, haveRows;
};
std::optional<OfPersons> FindOfPersons(std::string_view section) {
  const OfPersons sections[] = {{SectionName(UserVc::number), true, true},
                                {"anv", true, false},
                                {"salesman", true, false},
                                {"signs1", true, false},
                                {SectionName(AccessVc::number), false, true},
                                {"access", false, false}};
  const auto found = std::ranges::find(sections, section, &OfPersons::name);
  return found == std::end(sections) ? std::nullopt : std::optional(*found);
}

// Reads the codes of all records in a section, up to the empty line that ends it. If records have rows, each record
// ends in an empty line of its own.
std::set<std::string> ReadCodes(bool haveRows) {
  std::set<std::string> codes;
  while (importFile.nextRecord()) {
    codes.insert(UpcasePStr(importFile.field()).str());
    while (haveRows && importFile.nextRecord()) continue;
  }
  return codes;
}

// A user who imports a file of customers may not know that it also has persons. Returns the codes of these persons, so
// that he can be asked. If the file has nothing but persons, the list is empty.
NameList PersonsAmongOthers() {
  std::set<std::string> codes;
  bool hasOthers = false, hasVersions = false, isFirst = true;
  importFile.readAsOthersWrite();
  while (importFile.nextLine()) {
    if (!importFile.holdsData()) continue;
    const std::string section(importFile.field());
    if (std::exchange(isFirst, false) && section == backupBegin) return NameList();
    hasVersions |= section == versionNumber;
    if (section == versionNumber || section == companyNumber) continue;
    const bool isName = importFile.restOfLine().find_first_not_of('\t') == std::string_view::npos;
    const auto found = isName ? FindOfPersons(section) : std::nullopt;
    if (isName && section == "format")
      importFile.nextLine();
    else if (!found)
      hasOthers = true;
    else if (auto read = ReadCodes(found->haveRows); found->havePersons)
      codes.merge(read);
  }
  NameList persons;
  // Without version numbers in the file, existing persons are not replaced: they may be newer.
  for (const std::string &code : codes)
    if (hasOthers && (hasVersions || !Exists<UserVc>(decltype(UserVc::UserCode)(code)))) persons.add(code);
  return persons;
}

} // namespace

bool AskAboutPersons() {
  const NameList persons = PersonsAmongOthers();
  importFile.restart();
  importBringsPersons = persons.empty() || CountRecords(UserVc::number) == 0 || currentRun.*HasAgreed;
  const bool isDecided = importBringsPersons || !MayImportRecordsOf(UserVc::number);
  // An import at night, for example, cannot ask anybody. It imports everything but the persons.
  if (isDecided || nobodyIsHere || ServingClient()) return true;
  const auto answer = M4AskYesNoCancel(GetLangText(texts::ImportRights::TakePersons).str() + persons.text());
  importBringsPersons = answer == desk::Answer::yes;
  // The user was asked here, but the import may run on a server. The server finds his answer in `HasAgreed`.
  currentRun.*HasAgreed = importBringsPersons;
  return answer != desk::Answer::cancel;
}

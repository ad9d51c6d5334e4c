#include "exchange/import/import.h"

#include "blocks/FormatsBlock.h"
#include "core/files.h"
#include "core/services.h"
#include "core/userbreak.h"
#include "database/engine/engine.h"
#include "database/records/blocks.h"
#include "database/records/database.h"
#include "database/records/importcounts.h"
#include "database/records/imports.h"
#include "database/records/messagesto.h"
#include "database/records/records.h"
#include "definitions/language.h"
#include "exchange/import/mentions.h"
#include "exchange/import/persons.h"
#include "exchange/import/remote.h"
#include "exchange/sectionnames.h"
#include "exchange/status.h"
#include "ledger/users/users.h"
#include "messages/BankFiles.h"
#include "messages/Common.h"
#include "messages/Import.h"
#include "messages/Moving.h"
#include "output/needs.h"
#include "output/runs.h"
#include "registers/CustVc.h"
#include "registers/TransactionVc.h"
#include "texts/ImportRights.h"
#include "texts/Log.h"
#include "texts/Program.h"
#include "windows/frame/access.h"
#include "windows/frame/frame.h"
#include "windows/needs.h"

#include <ranges>

ImportReader importFile;
RunTable imports;

namespace {

// Sets the global variables for an import, and resets them at its end.
class ImportInForce {
public:
  ImportInForce() {
    userBreak = false;
    textImportRuns = true;
    restoringBackup = false;
    importCounts = {};
  }
  ~ImportInForce() {
    textImportRuns = restoringBackup = sentByOthers = false;
    compnr = company_;
    formats = formats_;
    // Settings that came with the file apply from now on, also the number and date formats.
    ForgetBlocks();
    if (DatabaseIsOpen()) Settings<FormatsBlock>();
  }
  ImportInForce(const ImportInForce &) = delete;

private:
  const std::int16_t company_ = compnr;
  const FormatSettings formats_ = formats;
};

// If the user breaks off, the import keeps what it has read so far.
bool Import() {
  if (importFile.isUtf16()) {
    FailRun(msg::FileIsUtf16, importFile.name);
    return false;
  }
  const ImportInForce inForce;
  const bool hadFailed = std::exchange(runFailed, false);
  SetFastWriteMode();
  imports.run(currentRun);
  if (importFile.wasEmpty()) TellFileIsCut(msg::NothingToImport);
  if (const NameList &lines = importFile.linesLackingLetters; !lines.empty())
    NoteAtImportEnd(msg::LettersLost, lines.text());
  if (const NameList amounts = importFile.doubtfulAmounts.list(); !amounts.empty() && !importFile.isOwnFile())
    TellAtImportEnd(msg::DoubtfulAmounts, amounts.text());
  DoWorkOfImport();
  TellCount(msg::UnbalancedImported, importCounts.unbalanced);
  // During the import, settings such as the day of the last transaction are changed only in memory. They are stored
  // here, and committed together with the imported records.
  StoreRememberedBlocks();
  const bool stored = SetSafeWriteMode();
  ShowMessagesOfImport(stored);
  const bool done = stored && !runFailed;
  runFailed = !done || hadFailed;
  return done;
}

ImportMessages notes;

// Returns the counts of records for the message at the end of the import. Imports of bank files have messages of their
// own.
std::string WhatWasImported() {
  std::string text = std::to_string(importCounts.all());
  const auto add = [&](int part, int count) {
    if (count) text += GetLangText(part).str() + std::to_string(count);
  };
  add(msg::ImportReplaced, importCounts.replaced);
  add(msg::ImportLeftOut, importCounts.existing + importCounts.refused);
  return text;
}

bool IsBackup() {
  importFile.readAsOthersWrite();
  while (importFile.nextLine() && !importFile.holdsData()) continue;
  const bool isBackup = importFile.field() == backupBegin;
  importFile.restart();
  return isBackup;
}

// Asks the user before a backup replaces the data of the company. Returns false if the user does not want that.
bool AskAboutBackup() {
  const bool mayBeAsked = !nobodyIsHere && !ServingClient() && CurrentSession().rights.empty();
  if (!mayBeAsked || !IsBackup()) return true;
  if (CountRecords(CustVc::number) == 0 && CountRecords(TransactionVc::number) == 0) return true;
  const std::string question = GetLangText(texts::ImportRights::RestoreOverCompany).str() + CompanyName().str();
  return M4AskYesNoCancel(question, desk::Answer::no) == desk::Answer::yes;
}

} // namespace

bool ImportTextFile(const std::filesystem::path &file, std::string_view name) {
  if (!MayRunImport(currentRun.rn)) {
    FailRun(msg::MayNotImport);
    return true;
  }
  if (!importFile.open(file)) return false;
  if (!name.empty()) importFile.name = name;
  currentRun.Media = Medium::textFile;
  // Only the general import (number 0) can restore a backup or add persons. It asks the user first.
  if (currentRun.rn == 0 && !(AskAboutBackup() && AskAboutPersons())) {
    runFailed = true;
    importFile = {};
    return true;
  }
  OpenStatusWindow(GetLangText(texts::Program::Import));
  if (IsClient())
    ImportAtServer(file);
  else if (Import())
    M4Log(texts::Log::Imported, importFile.name);
  importFile = {};
  importBringsPersons = true;
  CloseStatusWindow();
  RefreshDesktop();
  RefreshServerInfo();
  return true;
}

void NoteAtImportEnd(int message, std::string_view detail) { notes.emplace_back(message, detail); }

ImportMessages SaidBy(const std::function<void()> &import) {
  ImportMessages said;
  importCounts = {};
  notes.clear();
  const bool hadFailed = std::exchange(runFailed, false);
  {
    const MessagesTo list([&](int number, std::string_view text) { said.emplace_back(number, text); });
    import();
  }
  if (std::exchange(runFailed, runFailed || hadFailed)) return said;
  if (importCounts.all())
    said.emplace(said.begin(), userBreak ? msg::ImportBrokenOff : msg::ImportDone, WhatWasImported());
  said.insert(said.begin(), notes.begin(), notes.end());
  return said;
}

void ShowTogether(const ImportMessages &said) {
  if (said.empty()) return;
  std::string text = said.back().second;
  for (const auto &[number, detail] : said | std::views::reverse | std::views::drop(1))
    text += "\n" + GetLangText(number).str() + detail;
  ShowErrorMessage(said.back().first, text);
}

void ImportTextFileDialog() {
  const auto name = ChooseFileOfType(currentRun.rn == sieImport ? "SE" : "TXT");
  if (!name) return;
  ShowTogether(SaidBy([&] {
    if (!ImportTextFile(desktop->machine.localPath(*name))) FailRun(msg::CannotFindOrOpen, *name);
  }));
}

void ShowImported(std::string_view text) {
  ShowStatusText(text, 2);
  ShowFileProgress(importFile.position(), importFile.size());
  if (PollUserBreak()) importFile.stop();
}

#include "database/engine/holds.h"

#include "core/needs.h"
#include "core/services.h"
#include "database/engine/damage.h"
#include "database/engine/indexes.h"
#include "database/engine/needs.h"
#include "database/engine/sectors.h"
#include "database/engine/segments.h"

#include <deque>
#include <iostream>

std::int16_t compnr = 1;

namespace {

int holds = 0;
bool failed = false; // a change of the running database transaction has failed
bool bulk = false;   // a large import is running, and all its changes belong to one database transaction
int unsynced = 0;    // above 0: a commit does not wait until its data is on the disk
bool exportOffered = false, exporting = false;
bool opening = false; // the database file is being opened
bool damaged = false; // the file must not be changed any more
std::deque<std::function<void()>> beforeCommit;

// Marks the file as damaged, if it can still be written.
void Mark() {
  try {
    MarkDamaged();
  } catch (const Failure &) {
  }
}

[[noreturn]] void EndServer() {
  Mark(); // marks the file as damaged, so that the next start offers to save what can still be read
  M4Log(0, "The server has ended. Start it again: it tells how to save what can still be read");
  M4Exit(1);
}

} // namespace

// ---- holds -----------------------------------------------------------------------------------------------------

bool InHold() { return holds > 0; }
bool HoldIsGood() { return !failed; }

void D4DiskHold() {
  if (holds++ > 0) return;
  failed = !SectorsAreOpen();
  if (damaged) {
    failed = true;
    Mark();
    D4DamageStop("Database damaged, do a text backup");
  }
}

bool D4DiskFlush() {
  if (holds == 0) {
    M4ErrorLogged("D4DiskFlush < 0");
    return false;
  }
  while (holds == 1 && !beforeCommit.empty()) {
    const auto work = std::move(beforeCommit.front());
    beforeCommit.pop_front();
    if (!failed) work();
  }
  if (holds == 1 && !failed) {
    try {
      // First writes the index entries that are still only in memory: Changed() does not see them.
      StoreIndexHeads();
      if (Changed()) CommitSectors(unsynced == 0);
    } catch (const Failure &failure) {
      Fail(failure);
    }
  }
  holds--;
  return !failed;
}

void D4BeforeCommit(std::function<void()> work) { beforeCommit.push_back(std::move(work)); }

UnsyncedCommits::UnsyncedCommits() { unsynced++; }
UnsyncedCommits::~UnsyncedCommits() { unsynced--; }

bool D4SyncCommits() {
  if (D4HasUnsyncedCommits() && !damaged) Look(SyncSectors);
  return !D4HasUnsyncedCommits();
}

bool D4SetSafeMode(bool safe) {
  if (bulk != safe) return true;
  bulk = !safe;
  if (safe) return D4DiskFlush();
  D4DiskHold();
  return HoldIsGood();
}

// ---- damage ------------------------------------------------------------------------------------------------------

bool D4Damaged() { return damaged; }
bool D4FoundDamage() { return damaged || exportOffered; }

static std::string lastFailure;
std::string_view D4LastFailure() { return lastFailure; }

void Fail(const Failure &failure) {
  lastFailure = failure.message;
  const bool known = damaged && failure.kind == Failure::disk;
  failed = true;
  damaged = damaged || failure.kind == Failure::disk;
  try {
    ReturnToLastCommit();
    if (failure.kind == Failure::refused && !D4FoundDamage()) GiveBackRoom();
  } catch (const Failure &) {
    damaged = true; // the disk cannot even be read
  }
  if (damaged) Mark();
  if (known) return;
  if (failure.kind == Failure::damaged || (damaged && RunsAsServer()))
    D4DamageStop(failure.message);
  else
    M4ErrorLogged(failure.message);
}

SavingWhatIsLeft::SavingWhatIsLeft() : before_(std::exchange(exporting, true)) {}
SavingWhatIsLeft::~SavingWhatIsLeft() { exporting = before_; }

void D4DamageStop(std::string_view message) {
  if (exporting) return M4Log(0, message); // no message to the user for each lost record
  M4ErrorLogged(message);
  if (RunsAsServer()) std::cerr << message << std::endl; // for the administrator, who started the server in a terminal
  // A running server ends here, as perhaps nobody sits at its screen to answer questions. Its next start offers to
  // export what can still be read.
  if (RunsAsServer() && !opening) EndServer();
  if (std::exchange(exportOffered, true)) return; // the user has refused the export: does not ask him again
  constexpr std::string_view advice = "CAUTION! We suggest You do a raw data export with the next dialog";
  M4Log(0, advice);
  M4ErrorBox(advice);
  const bool exported = [] {
    const SavingWhatIsLeft saving;
    return OfferRawExport();
  }();
  if (RunsAsServer()) EndServer();
  if (exported) M4Exit();
}

// ---- opening and closing -------------------------------------------------------------------------------------------

namespace {

int Open(const std::filesystem::path &file, bool make) {
  D4CloseDatabase();
  holds = 0;
  failed = bulk = damaged = exportOffered = false;
  try {
    return OpenSectors(file, make);
  } catch (const Failure &failure) {
    M4ErrorLogged(failure.message);
    CloseSectors();
    return OtherVersion; // not CannotOpen: the user would be told that the file may be missing
  }
}

} // namespace

int D4CreateDatabase(const std::filesystem::path &file) {
  if (const int answer = Open(file, true)) return answer;
  compnr = 1;
  Header().open = 1;
  if (Change([] {
        MakeSegments();
        MakeIndexes();
      }))
    return 0;
  CloseSectors();
  return CannotOpen;
}

int D4OpenDatabase(const std::filesystem::path &file) {
  if (const int answer = Open(file, false)) {
    if (answer == OtherVersion) M4ErrorLogged(GetLangText(OtherVersion));
    return answer;
  }
  opening = true;
  Look(ReturnToLastCommit); // if this fails, the file is opened all the same, so that the user can export what is left
  constexpr int notClosedProperly = 1556, opened = 1650;
  M4Log(Header().open ? notClosedProperly : opened, file.string());
  Header().open = 1;
  if (Header().damaged) {
    damaged = true;
    D4DamageStop("This database is damaged");
  }
  opening = false;
  return 0;
}

void D4CloseDatabase() {
  if (!SectorsAreOpen()) return;
  // If a database transaction has not ended, Fail() undoes its changes. Otherwise an invoice could be stored without
  // its ledger transaction.
  if (holds > (bulk ? 1 : 0)) Fail({Failure::refused, "D4DiskClose holdCnt != 0"});
  bulk = false;
  while (holds > 0) D4DiskFlush();
  try {
    damaged ? MarkDamaged() : CloseCleanly();
  } catch (const Failure &failure) {
    M4ErrorLogged(failure.message);
  }
  CloseSectors();
}

bool D4DatabaseIsOpen() { return SectorsAreOpen(); }

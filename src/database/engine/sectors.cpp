#include "database/engine/sectors.h"

#include "database/engine/bytes.h"
#include "database/engine/damage.h"
#include "database/engine/engine.h"
#include "database/engine/failure.h"
#include "database/engine/freelist.h"
#include "database/engine/holds.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <list>
#include <map>
#include <optional>
#include <span>

bool foreignFile = false;
Sector largestFile = 0xFFFFFE00;

namespace {

constexpr std::size_t CacheSize = 64 << 20, LargestCache = 512 << 20;
constexpr std::int64_t KeptForDeletes = 4 << 20;
// The first byte of the file is 1 if its numbers are little-endian, as on this machine, and 0 if they are big-endian.
constexpr std::uint8_t OwnPlatform = 1, OtherPlatform = 0;

struct Database {
  std::unique_ptr<File> file;
  std::optional<SectorCache> cache;
  DVP newest;
  DbHeader committed;

  // `free` has the sectors that can be used now. `held` has free sectors that cannot be used yet: a snapshot may still
  // read them, or there are too few of them to be worth reusing.
  FreeList free, held;
  struct Generation {
    std::uint32_t commit; // number of the commit that freed these sectors
    std::size_t count;
  };
  std::deque<Generation> generations; // freed sectors that a snapshot may still read
  // Freed sectors that no snapshot reads any more. They are not used again at once, but when there are many of them.
  std::size_t resting = 0;
  // How many free sectors have few free neighbours. They are used for new records, but not for nodes of trees.
  std::size_t gaps = 0;

  std::array<std::uint8_t, 4096> data; // the piece of the file that ReadData read last
  Sector dataBegin = 0;
  std::size_t dataSize = 0;
  std::int64_t sectorsRead = 0;

  std::vector<Sector> taken, released; // sectors that the running transaction has taken, and has freed
  std::vector<bool> takenNow;          // for each sector: whether the running transaction has taken it
  std::vector<Sector> forNodes;        // free sectors for nodes of trees; the last one is used next
  std::vector<Sector> forData;         // free sectors that are reserved for new records
  Sector onlyDataFrom = NoSector;      // the file has only records from this position on

  // A DVP is a snapshot: it describes the database as it was after one commit. Reports read snapshots.
  std::list<DVP> views;
  DVP *selected = nullptr; // the snapshot that is being read; null: the newest data is read
  DVP *onDisk = nullptr;   // the last commit that is safe on the disk; null: all commits are
};
std::unique_ptr<Database> database;

// Calls `field` with the position and the value of every number in the headers.
template <class Field> void EachHeaderField(DbHeader &header, Field field) {
  field(2, header.freeList);
  field(6, header.segmentLevels);
  field(10, header.segmentRoot);
  field(14, header.lastSegment);
  field(18, header.segments);
  field(22, header.masterList);
  field(26, header.end);
  field(30, header.heldList);
  field(34, header.written);
  field(38, header.version);
  field(42, header.damaged);
  field(44, header.open);
  field(48, header.lastSeqnr);
  for (int queue = 0; queue < 11; queue++) field(52 + queue * 4, header.queues[queue]);
  field(96, header.queueEntries);
}

DbHeader ReadHeader(const SectorData &sector) {
  DbHeader header;
  EachHeaderField(header, [&](int place, auto &number) {
    number = GetNumber<std::make_unsigned_t<std::remove_reference_t<decltype(number)>>>(&sector[place]);
  });
  return header;
}

void WriteHeader(DbHeader header) {
  SectorData sector{};
  sector[0] = foreignFile ? OtherPlatform : OwnPlatform;
  EachHeaderField(header, [&](int place, auto number) {
    PutNumber(&sector[place], std::make_unsigned_t<decltype(number)>(number));
  });
  // If this fails, the file may have the old headers or the new ones. The program cannot go on with such a file. So
  // every error, also a full disk, counts as a failure of the disk.
  int error = database->file->write(0, sector.data(), sector.size());
  if (!error) error = database->file->sync();
  if (error) throw Failure{Failure::disk, "Filesystem error " + std::to_string(error)};
}

// Counts the freed sectors that no snapshot reads any more: they were freed before the oldest snapshot was made.
void FindResting() {
  std::uint32_t oldest = database->newest.commit;
  for (const DVP &view : database->views) oldest = std::min(oldest, view.commit);
  auto &generations = database->generations;
  for (; !generations.empty() && generations.front().commit <= oldest; generations.pop_front())
    database->resting += generations.front().count;
}

// Whether there are enough unused sectors to use them again. Freed sectors are scattered over the file, and writing to
// many places is slow. So the file grows instead, until an eighth of it is unused, or 16 MB.
bool IsMuch(std::size_t idle) {
  constexpr Sector part = 8, mostResting = 16 << 20;
  const Sector end = database->newest.header.end;
  if (largestFile - std::min(end, largestFile) < KeptForDeletes) return idle > 0;
  return idle * SectorSize >= std::min(end / part, mostResting);
}

// Makes the freed sectors usable again: long runs of neighbours for nodes of trees, short ones for new records.
void HandOutResting() {
  std::vector<Sector> sectors = database->held.takeOldest(std::exchange(database->resting, 0));
  // From high to low: the last one is used first, so sectors at the beginning of the file are preferred.
  std::ranges::sort(sectors, std::greater());
  std::vector<std::span<const Sector>> stretches;
  // For each length of a run: how many free sectors are in runs of this length.
  std::map<std::size_t, std::size_t> sectorsIn;
  for (auto begin = sectors.begin(); begin != sectors.end();) {
    const auto isGap = [](Sector above, Sector below) { return above - below != SectorSize; };
    auto end = std::adjacent_find(begin, sectors.end(), isGap);
    if (end != sectors.end()) ++end;
    stretches.emplace_back(begin, end);
    sectorsIn[stretches.back().size()] += stretches.back().size();
    begin = end;
  }
  // `shortest` is a kind of median: at least half of the free sectors are in runs of this length or longer.
  std::size_t shortest = 0, shorter = 0;
  for (const auto &[length, count] : sectorsIn) {
    shortest = length;
    if ((shorter += count) > sectors.size() / 2) break;
  }
  std::vector<Sector> gaps;
  for (const auto &stretch : stretches) {
    if (stretch.size() < shortest)
      gaps.insert(gaps.end(), stretch.begin(), stretch.end());
    else
      for (const Sector sector : stretch) database->free.push(sector);
  }
  std::ranges::reverse(gaps);
  database->held.giveBackOldest(gaps);
  database->resting = database->gaps = gaps.size();
}

// False if there is no free sector, so that the file has to grow.
bool HasFreeSectors() {
  if (database->free.empty() && IsMuch(database->resting)) HandOutResting();
  return !database->free.empty();
}

// Writes the lists of free sectors to the file. This uses up some free sectors, which changes the lists again. So the
// loop goes on until enough sectors are set aside for the lists.
void StoreFreeLists() {
  FreeList &free = database->free, &held = database->held;
  std::vector<Sector> &released = database->released, &forNodes = database->forNodes, &forData = database->forData;
  std::vector<Sector> places;
  std::size_t nodesOfHeld;
  for (;;) {
    for (FreeList *list : {&free, &held}) {
      const std::vector<Sector> nodes = list->outdatedNodes();
      released.insert(released.end(), nodes.begin(), nodes.end());
    }
    nodesOfHeld = held.nodesNeeded(released.size());
    if (places.size() >= nodesOfHeld + free.nodesNeeded(forNodes.size() + forData.size())) break;
    places.push_back(TakeSector());
  }
  for (const std::vector<Sector> *setAside : {&forNodes, &forData})
    for (const Sector sector : *setAside) free.push(sector);

  std::ranges::sort(released);
  if (std::ranges::adjacent_find(released) != released.end()) Damaged("A sector was released twice");
  for (const Sector sector : released) held.push(sector);
  database->generations.push_back({database->newest.commit + 1, released.size()});

  const auto rest = places.begin() + static_cast<std::ptrdiff_t>(nodesOfHeld);
  database->newest.header.heldList = held.store({places.begin(), rest});
  database->newest.header.freeList = free.store({rest, places.end()});
  // The sectors in `forData` were added to `free` only to write them to the file. Removes them again.
  for (std::size_t i = 0; i < forData.size(); i++) free.pop();
}

void ForgetHold() {
  database->dataSize = 0; // the sectors that ReadData has in memory may have changed in the file
  for (const Sector sector : database->taken) database->takenNow[sector / SectorSize] = false;
  database->taken.clear();
  database->released.clear();
  database->forNodes.clear();
  database->onlyDataFrom = NoSector;
}

void CheckPlace(Sector sector, const char *message) {
  if (sector == 0 || sector % SectorSize != 0 || sector >= Header().end) Damaged(message);
}

} // namespace

// ---- the open file ---------------------------------------------------------------------------------------------

DVP &State() { return database->selected && !InHold() ? *database->selected : database->newest; }
bool SectorsAreOpen() { return database != nullptr; }
File &DatabaseFile() { return *database->file; }
void EmptyCache() {
  database->cache.emplace(*database->file, CacheSize, LargestCache);
  database->dataSize = 0;
}

// ---- sectors -------------------------------------------------------------------------------------------------

const std::uint8_t *ReadSector(Sector sector) {
  CheckPlace(sector, "D4SectorRead DiskPtr outside logical file");
  database->sectorsRead++;
  return database->cache->read(sector);
}

// How many bytes to read from the file at once, if the caller needs `wanted` bytes of a record.
static std::size_t PieceFor(std::int32_t wanted) {
  constexpr std::int32_t leastDataInSector = 492;
  return std::min<std::size_t>((wanted / leastDataInSector + 1) * SectorSize, database->data.size());
}

const std::uint8_t *ReadData(Sector sector, std::int32_t wanted) {
  if (Changed()) return ReadSector(sector); // the newest content may only be in the cache
  CheckPlace(sector, "D4SectorRead DiskPtr outside logical file");
  Database &open = *database;
  open.sectorsRead++;
  if (sector < open.dataBegin || sector - open.dataBegin >= open.dataSize) {
    open.dataBegin = sector;
    open.dataSize = 0;
    std::size_t size;
    CheckRead(open.file->read(sector, open.data.data(), PieceFor(wanted), size), sector);
    if (size < SectorSize) Damaged("D4SectorRead DiskPtr outside logical file");
    open.dataSize = size / SectorSize * SectorSize;
  }
  return &open.data[sector - open.dataBegin];
}

void ExpectSector(Sector sector) { database->cache->expect(sector); }
void ExpectData(Sector sector, std::int32_t wanted) { database->file->expect(sector, PieceFor(wanted)); }

// True if the sector was free before this database transaction. Then no snapshot reads it, and it can be changed in
// place.
static bool TakenNow(Sector sector) {
  return sector / SectorSize < database->takenNow.size() && database->takenNow[sector / SectorSize];
}

static Sector Take(Sector sector) {
  if (sector / SectorSize >= database->takenNow.size())
    database->takenNow.resize(std::max<std::size_t>(sector / SectorSize + 1, database->takenNow.size() * 2));
  database->takenNow[sector / SectorSize] = true;
  database->taken.push_back(sector);
  return sector;
}

static Sector LengthenFile() {
  Sector &end = database->newest.header.end;
  if (end >= largestFile) throw Failure{Failure::refused, "The database file is full"};
  return std::exchange(end, end + SectorSize);
}

static Sector CheckedFree(Sector sector) {
  CheckPlace(sector, "D4DiskGetFree outside logical file");
  if (TakenNow(sector)) Damaged("A free sector is in use");
  return sector;
}
static Sector TakeFree() { return CheckedFree(database->free.pop()); }

Sector TakeDataSector() {
  constexpr std::size_t gapsTogether = 496;
  Database &open = *database;
  if (open.forData.empty() && open.gaps > 0) {
    open.forData = open.held.takeOldest(std::min(open.gaps, gapsTogether));
    open.gaps -= open.forData.size();
    open.resting -= open.forData.size();
    std::ranges::reverse(open.forData);
  }
  if (!open.forData.empty()) {
    const Sector sector = open.forData.back();
    open.forData.pop_back();
    return Take(CheckedFree(sector));
  }
  return Take(IsMuch(open.free.size() + open.resting) && HasFreeSectors() ? TakeFree() : LengthenFile());
}

static void SetAsideForNodes() {
  constexpr std::size_t largeHold = 256, nodesTogether = 64;
  Database &open = *database;
  const Sector &end = open.newest.header.end;
  if (HasFreeSectors()) {
    while (open.forNodes.size() < nodesTogether && !open.free.empty()) open.forNodes.push_back(TakeFree());
  } else {
    // During a large import, new records are written to the file in long pieces, and then removed from the cache. This
    // leaves room in the cache for the nodes of trees, which are needed again.
    if (open.taken.size() >= largeHold) open.cache->passOn(open.onlyDataFrom, end);
    do open.forNodes.push_back(LengthenFile());
    while (end < largestFile && (open.forNodes.size() < nodesTogether || end % SectorCache::pageSize != 0));
    open.onlyDataFrom = end;
  }
  std::ranges::reverse(open.forNodes);
}

Sector TakeSector() {
  if (database->forNodes.empty()) SetAsideForNodes();
  const Sector sector = database->forNodes.back();
  database->forNodes.pop_back();
  return Take(sector);
}

std::uint8_t *FillSector(Sector sector) { return database->cache->fill(sector); }

std::uint8_t *ChangeSector(Sector &sector) {
  if (TakenNow(sector)) return database->cache->change(sector);
  SectorData content;
  std::memcpy(content.data(), ReadSector(sector), SectorSize);
  ReleaseSector(sector);
  sector = TakeSector();
  return static_cast<std::uint8_t *>(std::memcpy(FillSector(sector), content.data(), SectorSize));
}

void ReleaseSector(Sector sector) {
  CheckPlace(sector, "D4DiskRelease >logEndOfDisk");
  if (TakenNow(sector)) {
    database->takenNow[sector / SectorSize] = false;
    database->cache->forget(sector);
    database->free.push(sector);
  } else {
    database->released.push_back(sector);
  }
}

bool RoomFor(std::int64_t bytes) {
  const std::int64_t untouched = std::int64_t(largestFile) - database->newest.header.end;
  const std::size_t idle = database->free.size() + database->resting + database->forData.size();
  return bytes + KeptForDeletes <= untouched + std::int64_t(idle) * SectorSize;
}

// ---- commit ----------------------------------------------------------------------------------------------------

bool Changed() { return !database->taken.empty() || !database->released.empty(); }

static void MakeStateOfFile(const DbHeader &header) {
  const int error = database->file->sync();
  // Usually, a full disk only undoes the last transaction. Here it may also have lost earlier ones, which were still
  // waiting to be written.
  if (error && database->onDisk) throw Failure{Failure::disk, "Filesystem error " + std::to_string(error)};
  CheckDisk(error);
  WriteHeader(header);
}

void CommitSectors(bool sync) {
  if (!sync && !database->onDisk) database->onDisk = D4LockServerView();
  StoreFreeLists();
  database->cache->writeBack();
  database->cache->shrink();
  DbHeader &header = database->newest.header;
  header.written = static_cast<std::uint32_t>(std::min<std::uint64_t>(database->file->size(), largestFile));
  if (sync) MakeStateOfFile(header);
  database->committed = header;
  database->newest.commit++;
  ForgetHold();
  FindResting();
  if (sync) D4ReleaseServerView(std::exchange(database->onDisk, nullptr));
}

bool D4HasUnsyncedCommits() { return database && database->onDisk; }

void SyncSectors() {
  MakeStateOfFile(database->committed);
  D4ReleaseServerView(std::exchange(database->onDisk, nullptr));
}

void ReturnToLastCommit() {
  ForgetHold();
  EmptyCache();
  const std::uint32_t commit = database->newest.commit;
  database->newest = {.header = database->committed, .commit = commit};
  database->free = database->held = {};
  database->forData.clear();
  database->generations.clear();
  // No snapshot is selected while the lists of free sectors are read. Otherwise ReadSector would refuse sectors that
  // were added to the file after the snapshot was made.
  DVP *const selected = std::exchange(database->selected, nullptr);
  database->free.load(database->committed.freeList);
  database->held.load(database->committed.heldList);
  database->selected = selected;
  database->generations = {{commit, database->held.size()}};
  database->resting = database->gaps = 0;
  FindResting();
}

void GiveBackRoom() {
  const Sector end = database->committed.end;
  if (database->file->size() > end) database->file->cut(end);
}

void MarkDamaged() {
  if (!database || database->committed.damaged) return;
  DbHeader marked = database->onDisk ? database->onDisk->header : database->committed;
  marked.damaged = 1;
  WriteHeader(marked);
  database->committed.damaged = 1;
}

// ---- opening and closing -----------------------------------------------------------------------------------------

int OpenSectors(const std::filesystem::path &name, bool make) {
  std::unique_ptr<File> file;
  if (const int answer = OpenFile(name, make, file)) return answer;
  database = std::make_unique<Database>();
  database->file = std::move(file);
  foreignFile = false;
  EmptyCache();
  if (make) return 0;

  SectorData first{};
  std::size_t size;
  CheckRead(database->file->read(0, first.data(), first.size(), size), 0);
  foreignFile = first[0] == OtherPlatform;
  database->committed = ReadHeader(first);
  if (size < SectorSize) {
    CloseSectors();
    return IsCut;
  }
  if (first[0] > OwnPlatform || database->committed.version != DbHeader().version) {
    CloseSectors();
    return OtherVersion;
  }
  return 0;
}

void CloseCleanly() {
  database->selected = nullptr;
  database->newest.header.open = 0;
  if (database->committed.open) CommitSectors();
}

void CloseSectors() { database.reset(); }

// ---- views -------------------------------------------------------------------------------------------------------

DVP *D4LockServerView() {
  if (!database) return nullptr;
  return &database->views.emplace_back(DVP{.header = database->committed, .commit = database->newest.commit});
}

void D4ReleaseServerView(DVP *view) {
  if (!database || !view) return;
  if (database->selected == view) database->selected = nullptr;
  database->views.remove_if([view](const DVP &candidate) { return &candidate == view; });
  FindResting();
}

DVP *D4SelectView(DVP *view) { return database ? std::exchange(database->selected, view) : nullptr; }

std::int32_t D4FreeSectors() {
  if (!database) return 0;
  return static_cast<std::int32_t>(database->free.size() + database->held.size() + database->forData.size());
}
std::int32_t D4SnapshotCount() { return database ? static_cast<std::int32_t>(database->views.size()) : 0; }
std::int32_t D4LastSeqnr() { return database ? database->newest.header.lastSeqnr : 0; }
std::int64_t D4SectorsRead() { return database ? database->sectorsRead : 0; }
std::int64_t D4FileSize() { return database ? static_cast<std::int64_t>(database->file->size()) : 0; }

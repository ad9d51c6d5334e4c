#include "database/engine/file.h"

#include "core/services.h"
#include "database/engine/damage.h"
#include "database/engine/engine.h"

#include <algorithm>
#include <array>
#include <bitset>
#include <cerrno>
#include <csetjmp>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

std::function<std::unique_ptr<File>(std::unique_ptr<File>)> coverFile;

namespace {

// If the disk fails while DiskFile::read copies from the mapped file, the system sends a signal. The program then jumps
// to this position in DiskFile::read.
thread_local sigjmp_buf *readFails = nullptr;

void OnBusError(int signal) {
  if (readFails) siglongjmp(*readFails, 1);
  std::signal(signal, SIG_DFL); // the error is not from DiskFile::read: ends the program as usual
  std::raise(signal);
}

// Reads the file through a memory map. Most of the file is in the system's memory, and copying it from there is faster
// than asking the system for every piece.
class DiskFile : public File {
public:
  explicit DiskFile(int descriptor) : descriptor_(descriptor) {
    // The map is larger than the file, so that the file can grow.
    void *map = mmap(nullptr, mapSize, PROT_READ, MAP_SHARED, descriptor, 0);
    if (map != MAP_FAILED) map_ = static_cast<const char *>(map);
    struct sigaction action {};
    action.sa_handler = OnBusError;
    // OnBusError jumps away instead of returning; without this flag the signal would then stay blocked.
    action.sa_flags = SA_NODEFER;
    sigaction(SIGBUS, &action, nullptr);
    size_ = size();
  }
  ~DiskFile() override {
    if (map_) munmap(const_cast<char *>(map_), mapSize);
    close(descriptor_); // also releases the lock
  }
  bool lock() { return flock(descriptor_, LOCK_EX | LOCK_NB) == 0; }
  bool clear() {
    size_ = 0;
    return ftruncate(descriptor_, 0) == 0;
  }

  int read(std::uint64_t place, void *data, std::size_t size, std::size_t &read) override {
    if (!map_ || place + size > mapSize) return readPieces(place, data, size, read);
    read = place < size_ ? std::min<std::uint64_t>(size, size_ - place) : 0;
    mapKnown(place);
    sigjmp_buf failed;
    readFails = &failed;
    const bool fails = sigsetjmp(failed, 0) != 0;
    if (!fails) std::memcpy(data, map_ + place, read);
    readFails = nullptr;
    return fails ? EIO : 0;
  }

  void expect(std::uint64_t place, std::size_t size) override {
    if (map_ && place + size <= mapSize) Prefetch(map_ + place, size);
  }

  int write(std::uint64_t place, const void *data, std::size_t size) override {
    for (std::size_t written = 0; written < size;) {
      const ssize_t step =
          pwrite(descriptor_, static_cast<const char *>(data) + written, size - written, place + written);
      if (step == 0 || (step < 0 && errno != EINTR)) return step == 0 ? ENOSPC : errno;
      if (step > 0) written += step;
    }
    size_ = std::max(size_, place + size);
    // The disk can begin to write while the program goes on, so the next sync has less to wait for.
    if (size >= largeWrite) sync_file_range(descriptor_, place, size, SYNC_FILE_RANGE_WRITE);
    return 0;
  }

  int sync() override { return fdatasync(descriptor_) == 0 ? 0 : errno; }

  std::uint64_t size() override {
    struct stat status;
    return fstat(descriptor_, &status) == 0 ? status.st_size : 0;
  }

  void cut(std::uint64_t size) override {
    if (ftruncate(descriptor_, static_cast<off_t>(size)) == 0) size_ = size;
  }

private:
  static constexpr std::size_t mapSize = std::size_t(4) << 30, largeWrite = 128 << 10, pieceSize = 2 << 20;

  // The first time that a piece of the file is read, maps all of its pages that the system already has in memory. This
  // is faster than mapping each page when it is read.
  void mapKnown(std::uint64_t place) {
    const std::size_t piece = place / pieceSize, pageSize = 4096;
    if (asked_[piece] || (piece + 1) * pieceSize > size_) return; // skips the file's incomplete last piece
    asked_[piece] = true;
    char *const begin = const_cast<char *>(map_) + piece * pieceSize;
    std::array<unsigned char, pieceSize / pageSize> isKnown;
    if (mincore(begin, pieceSize, isKnown.data()) != 0) return;
    for (auto page = isKnown.begin(); page != isKnown.end();) {
      const auto known = std::find_if(page, isKnown.end(), [](unsigned char state) { return state & 1; });
      page = std::find_if(known, isKnown.end(), [](unsigned char state) { return !(state & 1); });
      if (page != known)
        madvise(begin + (known - isKnown.begin()) * pageSize, (page - known) * pageSize, MADV_POPULATE_READ);
    }
  }

  int readPieces(std::uint64_t place, void *data, std::size_t size, std::size_t &read) {
    for (read = 0; read < size;) {
      const ssize_t step = pread(descriptor_, static_cast<char *>(data) + read, size - read, place + read);
      if (step == 0) break;
      if (step > 0)
        read += step;
      else if (errno != EINTR)
        return errno;
    }
    return 0;
  }

  int descriptor_;
  const char *map_ = nullptr;
  std::uint64_t size_;
  std::bitset<mapSize / pieceSize> asked_;
};

// A new file survives a power failure only if its folder is synced, too.
void SyncFolder(const std::filesystem::path &folder) {
  const int descriptor = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (descriptor < 0) return;
  fsync(descriptor);
  close(descriptor);
}

} // namespace

// Some network disks cannot lock files. A company on such a disk is not opened, as two programs could write to it at
// once.
static int TellNoLocks(const std::filesystem::path &name, int error) {
  const std::string why = "Files on the disk of " + name.string() + " cannot be locked (" + std::strerror(error) +
                          "). Keep the company on another one";
  M4Log(0, why);
  M4ErrorBox(why);
  return CannotOpen;
}

int OpenFile(const std::filesystem::path &name, bool make, std::unique_ptr<File> &file) {
  // 0660: only the owner of the file and his group can read it.
  const int descriptor = open(name.c_str(), O_RDWR | O_CLOEXEC | (make ? O_CREAT : 0), 0660);
  if (descriptor < 0) return !make && access(name.c_str(), R_OK) == 0 ? IsReadOnly : CannotOpen;
  auto opened = std::make_unique<DiskFile>(descriptor);
  if (!opened->lock()) return errno == EWOULDBLOCK ? InUseElsewhere : TellNoLocks(name, errno);
  if (make && !opened->clear()) return CannotOpen;
  if (make) SyncFolder(std::filesystem::absolute(name).parent_path());
  file = std::move(opened);
  if (coverFile) file = coverFile(std::move(file));
  return 0;
}

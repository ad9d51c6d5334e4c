#include "database/engine/file.h"

#include "database/engine/engine.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

std::function<std::unique_ptr<File>(std::unique_ptr<File>)> coverFile;

namespace {

class DiskFile : public File {
public:
  explicit DiskFile(int descriptor) : descriptor_(descriptor) {}
  ~DiskFile() override { close(descriptor_); } // frees the lock too

  int read(std::uint64_t place, void *data, std::size_t size, std::size_t &read) override {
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

  int write(std::uint64_t place, const void *data, std::size_t size) override {
    for (std::size_t written = 0; written < size;) {
      const ssize_t step =
          pwrite(descriptor_, static_cast<const char *>(data) + written, size - written, place + written);
      if (step > 0)
        written += step;
      else if (step == 0)
        return ENOSPC;
      else if (errno != EINTR)
        return errno;
    }
    return 0;
  }

  int sync() override { return fdatasync(descriptor_) == 0 ? 0 : errno; }

  std::uint64_t size() override {
    struct stat status;
    return fstat(descriptor_, &status) == 0 ? status.st_size : 0;
  }

private:
  int descriptor_;
};

// A new file survives a pulled plug only when its folder knows it.
void SyncFolder(const std::filesystem::path &folder) {
  const int descriptor = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (descriptor < 0) return;
  fsync(descriptor);
  close(descriptor);
}

} // namespace

int OpenFile(const std::filesystem::path &name, bool make, std::unique_ptr<File> &file) {
  const int descriptor = open(name.c_str(), O_RDWR | O_CLOEXEC | (make ? O_CREAT : 0), 0666);
  if (descriptor < 0) return CannotOpen;
  file = std::make_unique<DiskFile>(descriptor);
  if (flock(descriptor, LOCK_EX | LOCK_NB) != 0) {
    file.reset();
    return InUseElsewhere;
  }
  if (make) {
    if (ftruncate(descriptor, 0) != 0) {
      file.reset();
      return CannotOpen;
    }
    SyncFolder(std::filesystem::absolute(name).parent_path());
  }
  if (coverFile) file = coverFile(std::move(file));
  return 0;
}

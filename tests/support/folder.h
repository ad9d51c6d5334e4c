// A temporary folder for one test, deleted together with this object. Until then OVRIN_HOME names it, so the program
// reads and writes its files there. It lies in /dev/shm if possible, as a database on a disk is slow to commit.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <string_view>

class TestFolder {
public:
  TestFolder() {
    const std::filesystem::path memory = "/dev/shm";
    const bool inMemory = !std::getenv("TMPDIR") && std::filesystem::is_directory(memory);
    std::string name = ((inMemory ? memory : std::filesystem::temp_directory_path()) / "ovrin-test-XXXXXX").string();
    path_ = mkdtemp(name.data());
    if (const char *home = std::getenv("OVRIN_HOME")) before_ = home;
    setenv("OVRIN_HOME", path_.c_str(), 1);
  }
  ~TestFolder() {
    setenv("OVRIN_HOME", before_.c_str(), 1); // empty if it was not set before; the program then ignores it
    std::error_code error;
    std::filesystem::remove_all(path_, error);
  }
  TestFolder(const TestFolder &) = delete;

  const std::filesystem::path &path() const { return path_; }
  std::filesystem::path operator/(std::string_view name) const { return path_ / name; }

  std::filesystem::path write(std::string_view name, std::string_view content) const {
    const std::filesystem::path file = path_ / name;
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << content;
    return file;
  }
  std::string read(std::string_view name) const {
    std::ifstream file(path_ / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }

private:
  std::filesystem::path path_;
  std::string before_;
};

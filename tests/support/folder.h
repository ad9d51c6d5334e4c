// A folder of the test's own that goes with it. While it exists it is the program's folder. It lies in memory where
// the machine has a place for that: a database waits for the disk at each commit.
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
    setenv("OVRIN_HOME", before_.c_str(), 1); // empty is as good as none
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

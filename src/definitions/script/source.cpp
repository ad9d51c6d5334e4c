#include "definitions/script/source.h"

#include "definitions/script/code.h"
#include "definitions/script/fault.h"
#include "desk/paths.h"

#include <fstream>

namespace fs = std::filesystem;

ScriptSource ReadScriptSource(std::string_view name, std::string_view askedBy) {
  fs::path path = fs::path(askedBy).parent_path() / name;
  std::error_code error;
  if (askedBy.empty() || !fs::is_regular_file(path, error)) path = desk::LocalPath(name);

  std::ifstream file(path, std::ios::binary);
  std::string text(CodeBlock::largest + 1, '\0');
  if (!fs::is_regular_file(path, error) || !file) throw ScriptFault{"Error opening file: " + std::string(name)};
  file.read(text.data(), static_cast<std::streamsize>(text.size()));
  text.resize(static_cast<std::size_t>(file.gcount()));
  if (text.size() > CodeBlock::largest) throw ScriptFault{"To large file: " + std::string(name)};
  return {path.string(), std::move(text)};
}

// Named cursors, with which other programs read a register record by record (docs/text-commands.md). A cursor remembers
// the key in whose order the records are read, and how many have been read.
#pragma once

#include "database/records/session.h"

#include <cstdint>
#include <optional>
#include <string_view>

struct NamedCursor {
  Str<20> name;
  Register number = 0;
  Str<20> key;
  std::int32_t position = 1;
  std::int32_t session = 0;
};

// Each session has its own cursors, 20 at most. OpenCursor returns false if the session has 20 already, or if the name
// is empty.
bool OpenCursor(std::string_view name, Register number, std::string_view key);
std::optional<NamedCursor> GetCursor(std::string_view name);
void SetCursorPosition(std::string_view name, std::int32_t position);
void CloseCursor(std::string_view name);
void CloseSessionCursors(std::int32_t session);

#include "database/records/cursors.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int MostCursors = 20;
std::vector<NamedCursor> cursors;

std::vector<NamedCursor>::iterator Find(std::string_view name) {
  return std::ranges::find_if(
      cursors, [&](const NamedCursor &cursor) { return cursor.session == CurrentSession().id && cursor.name == name; });
}

} // namespace

bool OpenCursor(std::string_view name, Register number, std::string_view key) {
  const NamedCursor cursor{name, number, key, 1, CurrentSession().id};
  CloseCursor(cursor.name);
  if (name.empty() || std::ranges::count(cursors, cursor.session, &NamedCursor::session) >= MostCursors) return false;
  cursors.push_back(cursor);
  return true;
}

std::optional<NamedCursor> GetCursor(std::string_view name) {
  const auto cursor = Find(name);
  return cursor == cursors.end() ? std::nullopt : std::optional(*cursor);
}

void SetCursorPosition(std::string_view name, std::int32_t position) {
  if (const auto cursor = Find(name); cursor != cursors.end()) cursor->position = position;
}

void CloseCursor(std::string_view name) {
  if (const auto cursor = Find(name); cursor != cursors.end()) cursors.erase(cursor);
}

void CloseSessionCursors(std::int32_t session) {
  std::erase_if(cursors, [&](const NamedCursor &cursor) { return cursor.session == session; });
}

#include "database/records/cursors.h"

#include <algorithm>
#include <vector>

namespace {

constexpr std::size_t MostCursors = 20;
std::vector<NamedCursor> cursors;

std::vector<NamedCursor>::iterator Find(std::string_view name) {
  return std::ranges::find_if(
      cursors, [&](const NamedCursor &cursor) { return cursor.session == CurrentSession().id && cursor.name == name; });
}

} // namespace

void OpenCursor(std::string_view name, Register number, std::int16_t layout, std::string_view key) {
  const NamedCursor cursor{name, number, layout, key, 1, CurrentSession().id};
  if (const auto old = Find(cursor.name); old != cursors.end())
    *old = cursor;
  else if (cursors.size() < MostCursors && !name.empty())
    cursors.push_back(cursor);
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

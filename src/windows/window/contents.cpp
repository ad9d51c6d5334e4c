/*
 * Keeps the list of functions that draw and handle special windows, and finds the entry for a
 * window by its type and class.
 */
#include "windows/window/contents.h"

#include <algorithm>
#include <vector>

static std::vector<WindowContents> all;

void AddWindowContents(const WindowContents &contents) { all.push_back(contents); }

const WindowContents &ContentsOf(Window window) {
  static const WindowContents fields;
  // The first match wins, so an entry with windowClass 0 hides later ones of its type.
  const auto found = std::ranges::find_if(all, [&](const WindowContents &contents) {
    return contents.type == WindowTypeOf(window) &&
           (contents.windowClass == 0 || contents.windowClass == WindowClassOf(window));
  });
  return found == all.end() ? fields : *found;
}

bool HasSelectedContents(Window window) {
  const auto hasSelection = ContentsOf(window).hasSelection;
  return hasSelection && hasSelection(window);
}

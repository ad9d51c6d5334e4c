#include "windows/window/pages.h"

#include "windows/records/fields.h"
#include "windows/window/controls.h"
#include "windows/window/layout.h"
#include "windows/window/windowrecord.h"

int PageCount(Window window) { return static_cast<int>(WindowDefinition(window).pages.size()); }

bool IsPageShown(Window window, int page) {
  const auto &pages = WindowAt(window).pages;
  return page >= 0 && page < static_cast<int>(pages.size()) && pages[page].shown;
}

void ShowPage(Window window, int page, bool repaint) {
  if (!CommitFieldEdit(window)) return;
  WindowRecord &record = WindowAt(window);
  const auto &definition = WindowDefinition(window).pages;
  const int count = PageCount(window);
  record.page = page;
  for (int each = 1; each < count; each++) record.pages[each].shown = false;
  if (page > 0 && page < count) {
    int top = definition[0].height;
    const auto place = [&](int each) {
      record.pages[each] = {.top = top, .shown = true};
      top += definition[each].height;
    };
    place(page);
    // Below the chosen page, shows the pages that follow it, as long as there is room. A page with `toBottom` fills the
    // rest of the window, so no other follows it.
    const int bottom = ClientRect(window).bottom;
    for (int next = page % (count - 1) + 1; next != page && !definition[page].toBottom; next = next % (count - 1) + 1) {
      if (top + definition[next].height > bottom) break;
      place(next);
      if (definition[next].toBottom) break;
    }
  }
  if (!repaint) return;
  CreateItemControls(window, false);
  InvalidateWindow(window);
}

void SelectPage(Window window, int page) {
  if (page == 0) page = 1;
  if (WindowAt(window).page == page || !CommitFieldEdit(window)) return;
  ShowPage(window, page, true);
  if (page < PageCount(window)) {
    const int offset = WindowDefinition(window).pages[page].focus;
    const int first = offset == -1 ? -1 : FieldOfOffset(window, offset);
    // A label cannot have the focus. If the first cell of the row is one, the focus goes to the next cell.
    if (first > 0 && !FocusField(window, first)) FocusField(window, first + 1);
  }
}

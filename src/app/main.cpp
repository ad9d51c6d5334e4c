// ovrin [DATABASE]: the program in which a company keeps its books.
#include "desk/qt/qtdesktop.h"

#include <cstdlib>

static bool HasScreen() {
  for (const char *name : {"DISPLAY", "WAYLAND_DISPLAY", "QT_QPA_PLATFORM"})
    if (const char *value = std::getenv(name); value && *value) return true;
  return false;
}

int main(int argc, char **argv) {
  const auto desktop = desk::OpenQtDesktop(argc, argv, HasScreen() ? desk::Screen::yes : desk::Screen::no);
  desktop->windows.openFrame("Ovrin", 70);
  desktop->loop.run([] { return false; });
  return 0;
}

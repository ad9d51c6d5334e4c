// ovrin [DATABASE]: the program in which a company keeps its books. Without a display it runs as a server.
#include "app/program.h"
#include "core/services.h"
#include "desk/qt/qtdesktop.h"
#include "desk/screenless/server_desktop.h"

#include <cstdlib>

static bool HasScreen() {
  for (const char *name : {"DISPLAY", "WAYLAND_DISPLAY", "QT_QPA_PLATFORM"})
    if (const char *value = std::getenv(name); value && *value) return true;
  return false;
}

int main(int count, char **arguments) {
  const bool hasScreen = HasScreen();
  const auto shown = hasScreen ? desk::OpenQtDesktop(count, arguments) : desk::OpenServerDesktop();
  desktop = shown.get();
  const int result = RunProgram(count > 1 ? arguments[1] : "", !hasScreen);
  desktop = nullptr;
  return result;
}

// ovrin [DATABASE]: the program in which a company keeps its books. Without a display it serves others.
#include "desk/fake/server_desktop.h"
#include "desk/paths.h"
#include "desk/qt/qtdesktop.h"

#include <cstdlib>
#include <filesystem>

namespace {

bool HasScreen() {
  for (const char *name : {"DISPLAY", "WAYLAND_DISPLAY", "QT_QPA_PLATFORM"})
    if (const char *value = std::getenv(name); value && *value) return true;
  return false;
}

// Until a database can be opened there is an empty frame to look at and to close.
class EmptyFrame final : public desk::Program {
public:
  explicit EmptyFrame(desk::Loop &loop) : loop_(loop) {}

  bool preview(const desk::Event &) override { return false; }
  void handle(const desk::Event &event) override {
    if (std::holds_alternative<desk::CloseAsked>(event)) loop_.quit();
  }
  void settled() override {}
  bool mayEndSession() override { return true; }

private:
  desk::Loop &loop_;
};

} // namespace

int main(int argc, char **argv) {
  const auto desktop = HasScreen() ? desk::OpenQtDesktop(argc, argv) : desk::OpenServerDesktop();
  std::filesystem::create_directories(desk::ProgramFolder());
  EmptyFrame program(desktop->loop);
  desktop->loop.serve(&program);
  desktop->windows.openFrame("Ovrin", 70);
  desktop->loop.run([] { return false; });
  return 0;
}

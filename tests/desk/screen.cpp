#include "desk/screen.h"

#include "support/folder.h"

namespace desk {
namespace {

// There can be one application in a process, so all tests share the desktop.
class OneDesktop : public testing::Environment {
public:
  void SetUp() override {
    static int argc = 1;
    static char name[] = "test", *argv[] = {name, nullptr};
    opened = OpenQtDesktop(argc, argv);
    opened->windows.openFrame("Ovrin", 70);
  }
  void TearDown() override { opened.reset(); }

  std::shared_ptr<Desktop> opened;
};

auto *const one = static_cast<OneDesktop *>(testing::AddGlobalTestEnvironment(new OneDesktop));

std::string Held(bool shift, bool ctrl) { return std::string(shift ? " shift" : "") + (ctrl ? " ctrl" : ""); }

} // namespace

std::string Describe(const Event &event) {
  static const char *const keys[] = {"none",  "escape", "pageUp", "pageDown", "end", "home", "left",     "up",
                                     "right", "down",   "del",    "enter",    "tab", "f1",   "character"};
  static const char *const steps[] = {"lineUp", "lineDown", "pageUp", "pageDown", "thumb", "top", "bottom"};
  static const char *const mouse[] = {"press", "move", "release", "doubleClick", "rightPress"};
  if (const auto *e = std::get_if<KeyDown>(&event))
    return std::string("KeyDown ") + keys[static_cast<int>(e->key)] + (e->letter ? std::string(" ") + e->letter : "") +
           Held(e->shift, e->ctrl);
  if (const auto *e = std::get_if<Typed>(&event))
    return "Typed " + std::to_string(e->character) + Held(e->shift, e->ctrl);
  if (const auto *e = std::get_if<Mouse>(&event))
    return std::string(mouse[e->kind]) + " " + std::to_string(e->at.x) + "," + std::to_string(e->at.y) +
           (e->control ? " control" : "") + Held(e->shift, e->ctrl);
  if (const auto *e = std::get_if<Scrolled>(&event))
    return std::string(steps[static_cast<int>(e->step)]) +
           (e->step == ScrollStep::thumb ? " " + std::to_string(e->position) : "");
  if (const auto *e = std::get_if<Command>(&event)) return "Command " + std::to_string(e->number);
  static const char *const others[] = {"Resized",   "Repaint",    "CloseAsked", "Activated", "Focused", "StateChanged",
                                       "ShiftKeys", "",           "",           "",          "",        "Pressed",
                                       "",          "SocketEvent"};
  return others[event.index()];
}

Screened::Screened() : desktop(*one->opened), windows(desktop.windows), loop(desktop.loop) {
  loop.serve(this);
  happen();
  events.clear(), told.clear(), previewed.clear();
}

Screened::~Screened() {
  onPreview = {}, onEvent = {};
  while (WindowId top = windows.current()) windows.close(top);
  happen();
  loop.serve(nullptr);
}

bool Screened::preview(const Event &event) {
  previewed.push_back(Describe(event));
  return onPreview && onPreview(event);
}

constexpr int roundIsOver = -1;

void Screened::handle(const Event &event) {
  if (const auto *command = std::get_if<Command>(&event); command && command->number == roundIsOver) {
    roundOver_ = true;
    return;
  }
  events.push_back(event);
  told.push_back(Describe(event));
  if (onEvent) onEvent(event);
}

// One round may start the next: a drawing asks for a paint event, a resized window for a repaint.
void Screened::happen() {
  for (int round = 0; round < 4; round++) {
    roundOver_ = false;
    loop.post(Command{roundIsOver});
    loop.run([&] { return roundOver_; });
  }
}

WindowId Screened::openWindow(int width, int height) {
  const WindowId id =
      windows.open({WindowKind::child, {10, childAreaTop + 10, 10 + width, childAreaTop + 10 + height}});
  happen();
  events.clear(), told.clear(), previewed.clear();
  return id;
}

Canvas &Screened::area(WindowId id) {
  for (QWidget *widget : QApplication::allWidgets())
    if (auto *canvas = dynamic_cast<Canvas *>(widget); canvas && canvas->id == id) return *canvas;
  throw std::runtime_error("that window is not open");
}

QImage Screened::shown(WindowId id) {
  TestFolder folder;
  return SaveScreenshot(desktop, id, folder / "shown.png")
             ? QImage(QString::fromStdString((folder / "shown.png").string()))
             : QImage();
}

} // namespace desk

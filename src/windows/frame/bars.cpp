/*
 * Draws the upper and the lower bar and turns clicks on them into commands for the current window.
 * The icons are not stored: UpperIcons and LowerIcons work them out for each painting and each
 * press, so they follow the window, the module and the user's rights. Press copies the icon that
 * was hit into `held`, Track follows the mouse, and Release runs the command through ToolCommand.
 * The four push buttons are controls of the desktop instead, and their position in `buttons`
 * decides their command.
 */
#include "windows/frame/bars.h"

#include "classes/frame.h"
#include "core/drawing.h"
#include "core/services.h"
#include "database/records/database.h"
#include "texts/Program.h"
#include "windows/frame/commands.h"
#include "windows/frame/menus.h"
#include "windows/frame/modules.h"
#include "windows/frame/shell.h"
#include "windows/records/records.h"
#include "windows/window/painting.h"

#include <array>

namespace {

constexpr int stripHeight = 48, statusHeight = 22;

const WindowDesc &Definition() { return GetWindowDef(ToolBarClass); }

// ---- icons --------------------------------------------------------------------------------------------------------------

// An icon or arrow on a bar. A click sends `command` to the current window.
struct BarIcon {
  desk::Box box; // area that takes clicks
  int icon = 0, pressedIcon = 0;
  desk::Point centre;
  ToolCommands command = ToolCommands::print;
  int value = 0;
  std::string caption = {};
};

// A window reduced to an icon counts as none, so commands then get window 0.
Window WorkingWindow() { return IsWindowIconic(shell.current) ? 0 : shell.current; }

std::vector<BarIcon> UpperIcons() {
  constexpr desk::Point arrows{23, 13}, printer{346, 13};
  const auto [previous, next] = ArrowState(WorkingWindow());
  const int released = ArrowState(WorkingWindow()).icon();
  // Both arrows are one picture with two click areas that meet between x 21 and 22. The pressed
  // picture also shows whether the other direction is possible: with `next` at 1, the left arrow
  // uses 410 + 1 = 411. A direction that is not possible keeps the released picture, so pressing
  // it shows nothing.
  return {{{8, 5, 21, 27}, released, previous ? 410 + next : released, arrows, ToolCommands::previous},
          {{22, 5, 36, 27}, released, next ? 412 + previous : released, arrows, ToolCommands::next},
          {{330, 3, 361, 28}, 3, 7, printer, ToolCommands::print}};
}

BarIcon StripIcon(const IconItem &icon, std::string_view caption) {
  const desk::Point centre{icon.x, icon.y};
  // The click area is a square of 32 around the centre: x 100 gives 84 to 116.
  return {.box = {centre.x - 16, centre.y - 16, centre.x + 16, centre.y + 16},
          .icon = icon.icon,
          .pressedIcon = icon.pressedIcon,
          .centre = centre,
          .command = static_cast<ToolCommands>(icon.command),
          .value = icon.argument,
          .caption = std::string(caption)};
}

// If the program's main window is narrow, the icons move as close together as their captions allow. Icons that still do
// not fit are left out: their commands are also in the menus.
void Squeeze(std::vector<BarIcon> &icons, int width) {
  constexpr int edge = 36, least = 32, gap = 8;
  // `icons` must not be empty. If the last icon fits, all stay where the definition puts them.
  if (icons.back().centre.x + edge <= width) return;
  // Widths must be measured in the style in which PaintBar draws, or a click would be tested
  // against other places than the painted ones.
  PortSetTextStyle({.transparent = true});
  const auto widthOf = [=](const BarIcon &icon) { return std::max(PortTextWidth(icon.caption), least) + gap; };
  int count = 0, used = 0;
  // Stops at the first icon that does not fit, even if a later one is narrower. If none fits,
  // `count` is 0, but then no icon is left for the division below.
  for (; count < std::ssize(icons) && used + widthOf(icons[count]) <= width; count++) used += widthOf(icons[count]);
  icons.erase(icons.begin() + count, icons.end());
  int left = 0;
  for (BarIcon &icon : icons) {
    // The space left over is shared out evenly. Ten icons of 60 in a width of 400 leave six, which
    // use 360; each gets 60 + 40 / 6 = 66, so the centres are at 33, 99 and so on.
    const int room = widthOf(icon) + (width - used) / count, x = left + room / 2, by = x - icon.centre.x;
    icon.centre.x = x;
    icon.box.left += by, icon.box.right += by;
    left += room;
  }
}

// The first four icons are fixed. The others open the registers of the current module.
std::vector<BarIcon> LowerIcons() {
  constexpr std::size_t fixed = 4;
  std::vector<BarIcon> icons;
  if (IsSmallEdition()) return icons;
  const auto &all = Definition().icons;
  for (std::size_t i = 0; i < std::min(fixed, all.size()); i++) icons.push_back(StripIcon(all[i], all[i].caption));
  // Picture, place, command and argument come from the next slot of the definition, only the
  // caption from the register. Registers beyond the last slot get no icon.
  for (const NamedEntry &entry : RegisterMenu())
    if (icons.size() < all.size()) icons.push_back(StripIcon(all[icons.size()], entry.shortName));
  if (!icons.empty()) Squeeze(icons, desktop->windows.client(desk::lowerBar).width());
  return icons;
}

void Draw(const BarIcon &icon, bool pressed) {
  const int half = 16;
  // Clears the old picture first. It starts at y 1 or lower to spare the rule at y 0 of the lower
  // bar: a centre at 13 would otherwise give -3.
  PortFillRect(
      InitRect(icon.centre.x - half, std::max(icon.centre.y - half, 1), icon.centre.x + half, icon.centre.y + half),
      Pen::lightGrey);
  PortDrawIcon(pressed ? icon.pressedIcon : icon.icon, icon.centre.x, icon.centre.y);
}

// The icon on which the mouse button is held down.
struct {
  desk::WindowId bar = 0; // 0: no icon is held
  BarIcon icon;
  bool inside = false;
} held;

void Press(const desk::Mouse &mouse) {
  for (const BarIcon &icon : mouse.window == desk::upperBar ? UpperIcons() : LowerIcons())
    if (icon.box.contains(mouse.at)) {
      // Holds a copy, so the icon stays the same until release even if the bar would now show
      // others.
      held = {mouse.window, icon, true};
      return Draw(icon, true);
    }
}

void Track(desk::Point at) {
  const bool inside = held.icon.box.contains(at);
  // Redraws only when the mouse crosses the edge of the icon, not at every move.
  if (std::exchange(held.inside, inside) != inside) Draw(held.icon, inside);
}

void Release() {
  // `held` is emptied before the command runs, because UpdateToolbarButtons leaves the arrows
  // alone as long as an icon is held.
  const auto [bar, icon, inside] = std::exchange(held, {});
  Draw(icon, false);
  // Letting go outside the icon cancels the click, and so does a program that is busy.
  if (inside && IsIdle()) ToolCommand(WorkingWindow(), icon.command, icon.value);
}

// ---- buttons ------------------------------------------------------------------------------------------------------------

std::array<desk::ControlId, 4> buttons{};

// ---- painting -----------------------------------------------------------------------------------------------------------

Rect RectOfBar(desk::WindowId bar) { return RectOf(desktop->windows.client(bar)); }
void DrawRule(int y, int right) { PortFillRect(InitRect(0, y, right, y + 1), Pen::edge); }

std::string ModuleLine() {
  std::string line = PStrRemoveChar(ModuleName(CurrentModule()), '&').str();
  if (IsClient()) line += " Client";
  return line;
}

void PaintUpperBar() {
  constexpr int left = 376, text = left + 8;
  const Rect bar = RectOfBar(desk::upperBar);
  DrawRule(bar.bottom - 1, bar.right);
  for (const BarIcon &icon : UpperIcons()) Draw(icon, false);
  const Rect box = InitRect(left, 2, bar.right - 4, 29);
  PortFillRect(box, Pen::white);
  PortFrameRect(box, 1, Pen::edge);
  const bool small = IsSmallEdition();
  PortSetTextStyle({.bold = true, .transparent = true});
  PortDrawText(text, small ? 20 : 14, CompanyName());
  PortSetTextStyle({.transparent = true});
  if (!small) PortDrawText(text, 26, ModuleLine());
}

// Turns kilobytes into megabytes with one decimal: 1536 becomes 1.5.
std::string Figure(int label, std::int32_t kilobytes) {
  return GetLangText(label).str() + " " + RealToText(kilobytes / 1024.0, 1).str() + " " +
         GetLangText(texts::Program::MB).str();
}

std::string status;

void PaintStatusLine(int top) {
  constexpr int margin = 10;
  const Rect bar = RectOfBar(desk::lowerBar);
  const int base = top + 15;
  DrawRule(top, bar.right);
  PortDrawText(margin + 3, base, status.empty() ? GetLangText(texts::Program::Ready).str() : status);
  if (databaseSpace.used == 0) return; // the database's size is not known before the login
  int right = bar.right - margin;
  // Works from right to left, so the size of the database stands outermost. With `right` at 790
  // and a text 120 wide, the text starts at 670, its dividing line is at 660 and the next figure
  // ends at 650.
  for (const std::string &figure : {Figure(texts::Program::DatabaseSize, databaseSpace.used),
                                    Figure(texts::Program::FreeDiskSpace, databaseSpace.free)}) {
    const int left = right - PortTextWidth(figure);
    PortDrawText(left, base, figure);
    PortFillRect(InitRect(left - margin, top + 4, left - margin + 1, bar.bottom - 3), Pen::edge);
    right = left - 2 * margin;
  }
}

void PaintLowerBar() {
  const Rect bar = RectOfBar(desk::lowerBar);
  if (!IsSmallEdition()) {
    DrawRule(0, bar.right);
    for (const BarIcon &icon : LowerIcons()) PortDrawIconCaption(icon.icon, icon.centre.x, icon.centre.y, icon.caption);
  }
  PaintStatusLine(bar.bottom - statusHeight);
}

} // namespace

// The small edition has no strip of icons, so its bar is 22 high instead of 48 + 22 = 70.
int BottomBarHeight() { return IsSmallEdition() ? statusHeight : stripHeight + statusHeight; }

void CreateToolBars() {
  const auto &controls = Definition().controls;
  // A place whose control is not a button keeps the number 0.
  for (std::size_t i = 0; i < buttons.size() && i < controls.size(); i++)
    if (controls[i].kind == ControlKind::button)
      buttons[i] = desktop->windows.addButton(desk::upperBar, BoxOf(controls[i].box), controls[i].caption);
  UpdateToolbarButtons();
  InvalidateDesktop();
}

void PaintBar(desk::WindowId bar) {
  const DrawOn port(bar);
  PortFillRect(RectOfBar(bar), Pen::lightGrey);
  PortSetTextStyle({.transparent = true});
  bar == desk::upperBar ? PaintUpperBar() : PaintLowerBar();
}

void InvalidateDesktop() {
  desktop->windows.askRepaint(desk::upperBar);
  desktop->windows.askRepaint(desk::lowerBar);
}

void ShowInStatusLine(std::string_view text) {
  // An unchanged text causes no repainting.
  if (status == text) return;
  status = text;
  desktop->windows.askRepaint(desk::lowerBar);
}
void ForgetStatus() { ShowInStatusLine({}); }

void UpdateToolbarButtons() {
  const auto possible = shell.menusRest ? PossibleCommands() : WindowCommandState(WorkingWindow());
  // In the same order as `commands` in BarButton; both must change together.
  const bool enabled[] = {possible.ok, possible.revert, possible.newRecord, possible.duplicate};
  for (std::size_t i = 0; i < buttons.size(); i++) desktop->windows.enable(buttons[i], enabled[i]);
  // Drawing the arrows now could replace the pressed picture under the mouse.
  if (held.bar) return;
  const DrawOn port(desk::upperBar);
  Draw(UpperIcons().front(), false);
}

void BarMouse(const desk::Mouse &mouse) {
  if (shell.modal) return;
  // While an icon is held, drawing goes to its own bar, wherever the mouse is by then.
  const DrawOn port(held.bar ? held.bar : mouse.window);
  switch (mouse.kind) {
  case desk::Mouse::press:
  // The second of two quick clicks arrives as a double-click and must count as a press too, or
  // fast stepping with the arrows would lose every other click.
  case desk::Mouse::doubleClick: return Press(mouse);
  case desk::Mouse::move:
    if (held.bar) Track(mouse.at);
    return;
  case desk::Mouse::release:
    if (held.bar) Release();
    return;
  case desk::Mouse::rightPress: return;
  }
}

// Finds the command by the button's position; numbers of other controls do nothing.
void BarButton(desk::ControlId button) {
  constexpr ToolCommands commands[] = {ToolCommands::defaultAction, ToolCommands::revert, ToolCommands::newRecord,
                                       ToolCommands::duplicate};
  for (std::size_t i = 0; i < buttons.size(); i++)
    if (buttons[i] == button) return ToolCommand(WorkingWindow(), commands[i]);
}

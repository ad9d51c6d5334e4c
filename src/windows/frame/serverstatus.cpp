#include "windows/frame/serverstatus.h"

#include "classes/frame.h"
#include "core/drawing.h"
#include "core/needs.h"
#include "core/services.h"
#include "core/userbreak.h"
#include "database/engine/engine.h"
#include "database/network/server.h"
#include "database/network/textport.h"
#include "database/records/database.h"
#include "texts/Program.h"
#include "texts/Sharing.h"
#include "windows/frame/menuitems.h"
#include "windows/frame/menus.h"
#include "windows/frame/modules.h"
#include "windows/frame/shell.h"
#include "windows/window/windowrecord.h"

#include <algorithm>

namespace {

enum Item { startServer = 1, endSession };

struct Figures {
  std::int32_t freeSectors = 0, snapshots = 0;
  bool operator==(const Figures &) const = default;
};
Figures CurrentFigures() { return {D4FreeSectors(), D4SnapshotCount()}; }

// The values that the status window shows now.
struct {
  Figures figures;
  str255 latestEntry;
  std::vector<std::int32_t> sessions; // session id of each line in the list
} shown;

Window StatusWindow() { return DatabaseIsOpen() && !IsClient() ? FindWindowOfClass(ServStatClass) : 0; }

// ---- the lines above the list -----------------------------------------------------------------------------------------

enum Line { programLine = 1, companyLine, moduleLine, freeLine, snapshotLine, eventLine, sessionsLine };
constexpr int labelLeft = 20, valueLeft = 140, lineHeight = 20, aboveBase = 15, figureWidth = 100, longestText = 4000;

// Paints one value of the status window at once, so that the user also sees it change while a job runs.
void PaintValue(Window window, Line line, std::string_view text, int width = figureWidth) {
  const int base = line * lineHeight;
  const DrawOn port(window);
  PortFillRect(InitRect(valueLeft - 1, base - aboveBase, valueLeft + width, base - aboveBase + lineHeight),
               Pen::lightGrey);
  PortSetTextStyle({.transparent = true});
  PortDrawText(valueLeft, base, text);
}
void PaintText(Window window, Line line, std::string_view text) { PaintValue(window, line, text, longestText); }

void PaintFigures(Window window) {
  shown.figures = CurrentFigures();
  PaintValue(window, freeLine, IntToText(shown.figures.freeSectors));
  PaintValue(window, snapshotLine, IntToText(shown.figures.snapshots));
}

// Must not read the database: this function is called for each log entry, and some entries are written while the
// database is changing a record.
void PaintNews(Window window) {
  PaintFigures(window);
  PaintText(window, eventLine, shown.latestEntry);
  PaintValue(window, sessionsLine, IntToText(static_cast<std::int32_t>(shown.sessions.size())));
}

void PaintAll(Window window) {
  if (window != StatusWindow()) return;
  PaintText(window, programLine, GetLangText(texts::Program::Name));
  PaintText(window, companyLine, CompanyName());
  PaintText(window, moduleLine, PStrRemoveChar(ModuleName(CurrentModule()), '&'));
  PortSetTextStyle({.transparent = true});
  PortDrawText(labelLeft, freeLine * lineHeight, "DB Free sectors:");
  PortDrawText(labelLeft, snapshotLine * lineHeight, "DB Master count:");
  PortDrawText(labelLeft, eventLine * lineHeight, GetLangText(texts::Program::LatestEvent));
  PortDrawText(labelLeft, sessionsLine * lineHeight, GetLangText(texts::Program::Sessions));
  PaintNews(window);
}

// ---- the sessions ---------------------------------------------------------------------------------------------------

// Fills the list. The same session stays selected, even if its line has moved; if it has ended, no line is selected.
void ListSessions(Window window) {
  const int line = ListBoxSelection(window);
  const std::int32_t selected = line >= 0 && line < std::ssize(shown.sessions) ? shown.sessions[line] : 0;
  std::vector<std::string> lines;
  shown.sessions.clear();
  const auto add = [&](const Session &session, int kind, std::string_view address) {
    const std::string user = session.userName.empty() ? "" : session.userName.str() + ", ";
    lines.push_back(user + GetLangText(kind).str() + std::string(address) + " (" + std::to_string(session.id) + ")");
    shown.sessions.push_back(session.id);
  };
  for (const SessionPointer &each : AllSessions())
    add(each->work, texts::Program::WorkstationAt, each->connection->peerAddress());
  for (const TextSession *each : AllTextSessions())
    add(each->work, texts::Program::TextCommandsFrom, each->connection->peerAddress());
  desktop->windows.setLines(WindowAt(window).listBox, lines);
  if (const auto still = std::ranges::find(shown.sessions, selected); still != shown.sessions.end())
    desktop->windows.selectLine(WindowAt(window).listBox, static_cast<int>(still - shown.sessions.begin()));
}

void EndSelectedSession(Window window) {
  const int line = ListBoxSelection(window);
  if (line < 0 || line >= std::ssize(shown.sessions)) return desktop->machine.beep();
  const std::int32_t id = shown.sessions[line];
  if (id == CurrentSession().id) userBreak = true;
  DropSessions([id](const Session &session) { return session.id == id; });
}

// Makes this program a server. If it did not open a port when it started, clients cannot connect, and the user gets a
// message.
void StartServer() {
  ServeOthers();
  if (!IsListening()) M4ErrorBox(GetLangText(texts::Sharing::NobodyCanComeIn));
}

} // namespace

// Also refreshes the list of sessions: whenever a session starts, ends or logs in, the log gets an entry.
void ShowLogEntry(std::string_view entry) {
  shown.latestEntry = entry;
  const Window window = StatusWindow();
  if (!WindowHasListBox(window)) return;
  ListSessions(window);
  PaintNews(window);
}

void RefreshServerFigures() {
  if (!RunsAsServer() || CurrentFigures() == shown.figures) return;
  if (const Window window = StatusWindow()) PaintFigures(window);
}

bool IsEndSessionCommand(int command) {
  return WindowClassOf(shell.current) == ServStatClass && command == CommandOf(Menu::ofClass, endSession);
}

const WindowContents ServerContents{.type = wtPlain, .windowClass = ServStatClass, .paintStatics = PaintAll};

std::span<const WindowRules> ServerWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<WithoutRecord>{
          .windowClass = ServStatClass,
          .afterOpen = [](Window window, WithoutRecord &) { ListSessions(window); },
          .menuItem =
              [](Window window, WithoutRecord &, int item) {
                if (item == startServer) StartServer();
                if (item == endSession) EndSelectedSession(window);
              },
      },
  };
  return rules;
}

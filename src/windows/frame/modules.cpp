#include "windows/frame/modules.h"

#include "blocks/CompanyBlock.h"
#include "classes/frame.h"
#include "core/drawing.h"
#include "core/services.h"
#include "database/network/transport.h"
#include "database/records/database.h"
#include "database/records/records.h"
#include "database/records/session.h"
#include "messages/Program.h"
#include "output/needs.h"
#include "registers/USRowVc.h"
#include "windows/frame/bars.h"
#include "windows/frame/commands.h"
#include "windows/frame/frame.h"
#include "windows/frame/menus.h"
#include "windows/frame/shell.h"
#include "windows/frame/startup.h"
#include "windows/jobs/jobs.h"
#include "windows/jobs/navigators.h"
#include "windows/needs.h"
#include "windows/records/fields.h"

#include <algorithm>

static bool gaveUpModal = false;

// ---- the current module -------------------------------------------------------------------------------------------------

int CurrentModule() { return shell.module; }

str255 ModuleName(int module) {
  const auto &modules = TheLanguage().modules;
  const auto found = std::ranges::find(modules, module, &NamedEntry::number);
  return found == modules.end() ? str255() : str255(found->name);
}

std::string_view NameInMenu(Register number) {
  for (const NamedEntry &entry : TheLanguage().registers)
    if (GetWindowDef(entry.number).record == number) return entry.name;
  return {};
}

bool IsEntryOfModule(int module) {
  return module == 0 || module == shell.module || (IsSmallEdition() && shell.module == 0);
}

namespace {

// Refills the menus, icons and lists that offer only what belongs to the current module.
void RefreshOffers() {
  BuildRegisterMenu();
  shell.commandsChanged = true;
  InvalidateDesktop();
  for (const int navigator : {ReportNavClass, WindowNavClass, DocumentNavClass, JobNavClass, ExchangeNavClass})
    if (const Window window = FindWindowOfClass(navigator)) FillNavigator(window);
  if (const Window icons = FindWindowOfClass(ModuleClass)) InvalidateWindow(icons);
}

void SwitchModule(int module) {
  const int before = std::exchange(shell.module, module);
  CheckCurrentModule(module);
  RefreshOffers();
  if (module == serverModule) {
    OpenWindowOfClass(ServStatClass);
    runMode = RunMode::standalone;
  } else if (before == serverModule) {
    // RunMode::local shows the number of a new document before it is stored. That is only safe without clients: one of
    // them could take the number first.
    runMode = IsListening() ? RunMode::standalone : RunMode::local;
    if (const Window status = FindWindowOfClass(ServStatClass)) CloseWindowAsk(status);
  }
}

} // namespace

void ServeOthers() {
  shell.loggedIn = false;
  runMode = RunMode::server;
  InvalidateDesktop();
}

void SelectModule(int module) {
  if (module == -1) {
    if (DatabaseIsOpen()) OpenWindowOfClass(ModuleClass);
  } else if (module == serverModule && IsClient()) {
    desktop->machine.beep(); // a client cannot work as a server, as it has no database of its own
  } else if (module != shell.module && EnsureLoggedIn()) {
    if (module != serverModule || (MayStartJob() && AskAllWindowsToClose())) SwitchModule(module);
  }
}

void EnterServerModule() {
  SwitchModule(serverModule);
  ServeOthers();
  BuildModuleMenu(); // the user is logged out; to log in again, he chooses a module from this menu
}

void RefreshDesktop() {
  const auto &company = Settings<CompanyBlock>();
  CreateScreenFonts(company.PrintFont, company.ScreenFont);
  InvalidateWindow(0);
  InvalidateDesktop();
}

// ---- the login ----------------------------------------------------------------------------------------------------------

// Until EndModal is called, only this window takes keys and clicks. False: the user cancelled.
static bool ModalLoop(Window window) {
  shell.modal = true;
  shell.modalDone = gaveUpModal = false;
  RefreshMenus(window);
  MainMessageLoop();
  shell.modal = shell.modalDone = false;
  RefreshMenus(0); // enables the menus at once: the user's next key may open a menu
  shell.commandsChanged = true;
  return !gaveUpModal && !shell.quit;
}

void EndModal(bool gaveUp) {
  shell.modalDone = true;
  gaveUpModal = gaveUp;
}

namespace {

// Shows the login again until the password is right. False: the user cancelled.
bool AskForUser() {
  ArrowCursor();
  const Window window = OpenWindowOfClass(LoginClass);
  for (int field = 1;;) {
    FocusField(window, field);
    const bool goesOn = ModalLoop(window);
    CommitFieldEdit(window);
    const auto &typed = Shown<USRowVc>(window);
    str255 user = typed.LoginName.empty() ? str255(typed.UserCode) : str255(typed.LoginName);
    if (!goesOn || CheckLogin(user, typed.Password)) return CloseWindowSlot(window), goesOn;
    if (!IsQuitting()) ShowLangMessage(msg::LoginRefused);
    SetField(window, &USRowVc::Password, {});
    field = FieldNumber(window, &USRowVc::Password);
  }
}

} // namespace

bool LoginDialog() {
  CloseProgressWindow();
  CurrentSession() = {.id = CurrentSession().id};
  str255 nobody;
  shell.loggedIn = CheckLogin(nobody, {}) || AskForUser();
  if (!shell.loggedIn) return false;
  BuildModuleMenu();
  if (shell.module == 0)
    SwitchModule(systemModule);
  else
    RefreshOffers(); // the new user may have other rights than the one before him
  return true;
}

bool EnsureLoggedIn() {
  if (!shell.loggedIn && !LoginDialog()) CloseFrame();
  return shell.loggedIn;
}

void OpenAnotherDatabase() {
  if (IsClient() || !MayStartJob() || !MayLeaveOthers()) return;
  OpenDefaultDatabase();
  InvalidateDesktop();
  if (!DatabaseIsOpen()) CloseFrame();
}

std::span<const WindowRules> ModuleWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<USRowVc>{
          .windowClass = LoginClass,
          // Enter moves from the user code to the password. It skips the field between them, in which a password would
          // be readable.
          .rowEnter =
              [](Window window, USRowVc &, FieldRef from) {
                return from != &USRowVc::UserCode || !FocusField(window, FieldNumber(window, &USRowVc::Password));
              },
          .buttonPressed =
              [](Window, USRowVc &, FieldRef button, bool) {
                constexpr int cancel = 1;
                EndModal(button.number == cancel);
              },
      },
  };
  return rules;
}

/*
 * Takes the program from its start to its exit code. RunProgram() prepares the folder, the
 * language, the tables and the run mode before it opens the frame and a company, and a server
 * begins to listen only after that. Work() then runs the start scripts and the message loop.
 * Failures before the frame is opened return at once, later ones go through the closing steps at
 * the end.
 */
#include "app/program.h"

#include "app/wiring.h"
#include "classes/frame.h"
#include "core/firstformats.h"
#include "core/services.h"
#include "database/network/client.h"
#include "database/network/server.h"
#include "database/records/database.h"
#include "database/records/scripts.h"
#include "definitions/languagefile.h"
#include "definitions/layouts.h"
#include "desk/charset.h"
#include "desk/paths.h"
#include "exchange/backup/backup.h"
#include "exchange/commands/commands.h"
#include "exchange/company.h"
#include "exchange/networksettings.h"
#include "registers/layoutmark.h"
#include "windows/frame/commands.h"
#include "windows/frame/frame.h"
#include "windows/frame/menus.h"
#include "windows/frame/shell.h"
#include "windows/frame/startup.h"
#include "windows/jobs/jobs.h"

#include <iostream>
#include <utility>

std::string LoadLanguage() {
  // The log writes dates before a company is open, so the date formats have to be set first.
  formats = FirstFormats;
  InitDefaultFormats();
  std::error_code error;
  const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
  std::filesystem::path file = FindLanguageFile(desk::ProgramFolder());
  if (file.empty()) file = FindLanguageFile(program.parent_path());
  if (std::string problem = LoadDefinitions(file); !problem.empty()) return problem;
  // A file can load without an error and still describe other registers. The comparison stops the
  // start before a database is opened with them.
  if (LayoutMark(TheLanguage()) == compiledLayout) return {};
  return "The language file " + file.string() + " has other registers than those that this program was built for";
}

namespace {

// A client opens no file: it works with its server's database.
void OpenCompany(const std::filesystem::path &file) {
  if (!file.empty() && !IsClient()) {
    OpenDatabase(file);
    // After a cancelled login no database is open, and RunProgram() returns 1. After other
    // failures the user is told why, and the default database is opened instead.
    if (DatabaseIsOpen() || LastOpenResult() == 0) return; // 0: the user cancelled the login
    TellWhyNotOpen(desk::FromUtf8(file.string()), LastOpenResult());
  }
  OpenDefaultDatabase();
}

// Listens for clients, and on another port for commands that programs send as text. Returns false only if the port for
// clients is in use: clients can work without the other one.
bool Serve(int port) {
  const int clients = ListenServerPort(port);
  if (!clients) {
    M4ErrorBox("Port " + std::to_string(port) + " cannot be had. Perhaps another server runs on it.");
    return false;
  }
  // A port of 0 is passed on as 0, without the offset. The message below prints the numbers that
  // the two calls return.
  const int commands = ListenEvalPort(port ? port + EvalPortOffset : 0,
                                      {AnswerTextCommand, IsLoginCommand, IsQuestionCommand, EndTextSession});
  if (!commands)
    M4ErrorBox("Port " + std::to_string(port + EvalPortOffset) +
               " for text commands cannot be had. Perhaps another program uses it. Clients can work all the same.");
  std::cout << "Ovrin serves " << desk::ToUtf8(CompanyName()) << ": clients on port " << clients;
  if (commands) std::cout << ", text commands on port " << commands;
  std::cout << ". Ctrl+C stops it." << std::endl;
  return true;
}

void Work() {
  if (IsSmallEdition()) OpenWindowOfClass(ModuleClass);
  shell.starting = false;
  RunAsJob(RunStartScripts);
  BuildModuleMenu(); // the start scripts may have added modules to the menu
  // Reads and clears the flag in one step, so that a request to close is carried out once.
  if (std::exchange(shell.closeAfterJob, false)) CloseFrame();
  MainMessageLoop();
}

} // namespace

int RunProgram(const std::filesystem::path &database, bool serves) {
  const std::filesystem::path folder = desk::ProgramFolder();
  std::error_code error;
  // The result is true only if a folder was made, so the permissions of an existing one stay as
  // they are. In a new one, others lose all access: mode 755 becomes 750. Both calls report
  // through the same error, which ends the start.
  if (std::filesystem::create_directories(folder, error))
    std::filesystem::permissions(folder, std::filesystem::perms::others_all, std::filesystem::perm_options::remove,
                                 error);
  if (error) {
    M4ErrorLogged("The folder " + desk::FromUtf8(folder.string()) + " cannot be made: " + error.message() +
                  ". OVRIN_HOME can name another one.");
    return 1;
  }
  if (const std::string problem = LoadLanguage(); !problem.empty()) {
    M4ErrorLogged(problem);
    return 1;
  }
  if (serves && database.empty()) {
    M4ErrorBox("There is no display, so Ovrin would serve a company. Tell which one: ovrin COMPANY.ODB");
    return 1;
  }
  JoinTables();
  M4SeedRandom();
  const NetworkSettings network = ReadNetworkSettings(desk::ProgramFolder() / "MOTCP.INI");
  // A start without a display overrides the mode in the settings. With a display, the settings can
  // still make this a server, and then nobodyIsHere stays false.
  runMode = serves ? RunMode::server : network.mode;
  SetServerAddress(network.server, network.serverPort);
  nobodyIsHere = serves;
  OpenFrame(network.title);
  if (TheLanguage().version != Language::currentVersion)
    M4ErrorLogged("Interface and program are not of the same version!!!");
  // The advice is put together now and kept inside the function, which may be called much later.
  if (serves) insteadOfRawExport = [advice = "Without a display " + RawExportAdvice(database)] { M4ErrorBox(advice); };
  OpenCompany(database);
  // The order of the tests matters: Serve() names the company in its message, so it is called only
  // when a database is open.
  const bool opened = DatabaseIsOpen() && (runMode != RunMode::server || Serve(network.listeningPort));
  if (opened) Work();
  CloseAllWindowsAndDb();
  CloseAllSockets();
  desktop->windows.closeFrame();
  return opened ? 0 : 1;
}

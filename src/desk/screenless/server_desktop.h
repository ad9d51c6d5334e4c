// The desktop of a server on a machine without a screen: real sockets, clock and files, and windows that nobody
// sees. Messages go to the error output, questions are answered with Cancel.
#pragma once

#include "desk/ending.h"
#include "desk/machine.h"
#include "desk/screenless/dialogs.h"
#include "desk/screenless/windows.h"
#include "desk/sockets.h"

namespace desk {

class ServerLoop : public QueueLoop {
public:
  explicit ServerLoop(Sockets &sockets) : sockets_(sockets) {}

protected:
  bool pause(int milliseconds) override;
  long milliseconds() override;
  bool due(const SocketEvent &event) override { return sockets_.due(event); }

private:
  Sockets &sockets_;
  EndRequests endRequests_{sockets_.descriptor()};
};

class NoDialogs : public Dialogs {
public:
  bool error(Bytes) override;
  Answer ask(Bytes question, Answer proposed) override;
  std::optional<std::string> openFile(const std::vector<FileFilter> &, int, Bytes) override { return {}; }
  std::optional<std::string> saveFile(const std::vector<FileFilter> &, int, Bytes) override { return {}; }
  bool pageSetup(PageSetup &) override { return false; }
  void help(int) override {}
  std::string clipboard() override { return {}; }
  void setClipboard(Bytes) override {}
  std::vector<std::string> fonts() override { return {}; }
};

class ServerDesktop {
public:
  ServerDesktop() { printers.cancel = true; }

  ThisMachine machine;
  Sockets network{loop};
  ServerLoop loop{network};
  ScreenlessWindows windows{loop};
  ScreenlessMenus menus;
  NoDialogs dialogs;
  ScreenlessPrinters printers; // cannot print: there is no printer
  Desktop interface { loop, network, machine, windows, menus, dialogs, printers };
};

std::shared_ptr<Desktop> OpenServerDesktop();

} // namespace desk

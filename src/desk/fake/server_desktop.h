// The desktop of a server on a machine without a screen: real sockets, clock and files, and windows that nobody
// sees. Messages go to the error output, questions are answered with Cancel.
//
// The signals that ask a program to end (Ctrl+C, a shut-down) close the frame, as a user would; a second one ends
// the program at once.
#pragma once

#include "desk/fake/dialogs.h"
#include "desk/fake/windows.h"
#include "desk/machine.h"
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
};

class NoDialogs : public Dialogs {
public:
  void error(Bytes) override;
  Answer ask(Bytes question) override;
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
  ServerDesktop();
  ~ServerDesktop();

  ThisMachine machine;
  ServerLoop loop{network};
  Sockets network{loop};
  FakeWindows windows{loop};
  FakeMenus menus;
  NoDialogs dialogs;
  FakePrinters printers; // none
  Desktop interface { loop, network, machine, windows, menus, dialogs, printers };
};

std::shared_ptr<Desktop> OpenServerDesktop();

} // namespace desk

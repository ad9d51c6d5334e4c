// A desktop without a screen, for tests.
//
//   desk::SimulatedDesktop screen;
//   screen.loop.serve(&program); // the program gets the events
//   screen.type("CASH");         // types, and lets the program handle all events
//   screen.dialogs.answers = {desk::Answer::yes};
//   EXPECT_TRUE(screen.windows.surface(id).shows("1,000.00"));
//
// Tests can read the lists of windows, menus and controls. Sockets work in memory. The clock moves only when a test
// sets it, or when the program waits. UnexpectedInTest is thrown, and the test fails, if the program asks a question
// without an answer, or waits for something that never comes.
#pragma once

#include "desk/screenless/dialogs.h"
#include "desk/screenless/network.h"
#include "desk/screenless/unexpected.h"
#include "desk/screenless/windows.h"
#include "desk/sockets.h"

#include <set>

namespace desk {

class SimulatedMachine : public Machine {
public:
  SimulatedMachine();
  void setClock(int year, int month, int day, int hour = 12, int minute = 0, int second = 0); // default: 5 March 2005

  int beeps = 0;
  std::vector<std::string> started;         // command lines of the programs that were started
  int startError = 0;                       // if not 0, starting a program fails with this error
  std::map<std::string, std::string> ports; // what was written to each port
  std::set<std::string> brokenPorts;        // names of ports that cannot be opened or written
  long free = 1 << 20;                      // free kilobytes on the disk

  std::tm now() override;
  long milliseconds() override { return clock_; }
  void sleep(int milliseconds) override { clock_ += milliseconds; }
  void beep() override { beeps++; }
  std::filesystem::path localPath(Bytes name) override;
  long freeKilobytes(const std::filesystem::path &) override { return free; }
  bool startProgram(Bytes commandLine, int &error) override;
  int openPort(Bytes name) override;
  bool writePort(int port, Bytes data) override;
  void closePort(int port) override { openPorts_.erase(port); }

private:
  long clock_ = 0;
  std::time_t start_ = 0;
  std::map<int, std::string> openPorts_;
  int lastPort_ = 0;
};

class SimulatedLoop : public QueueLoop {
public:
  SimulatedLoop(SimulatedMachine &machine, SimulatedNetwork &network, ScreenlessWindows &windows)
      : machine_(machine), network_(network), windows_(windows) {}

  // What the simulated user does while the program waits for him, such as typing into the login window. Each time the
  // program has no more events to handle, the next of these functions is called.
  std::deque<std::function<void()>> next;
  int breakAfter = -1;               // the simulated user presses Esc after this number of calls of poll(); -1: never
  std::function<bool()> whilePolled; // called during long work; returns true if the simulated user presses Esc
  // Null: the network connections of the program are simulated.
  Sockets *realSockets = nullptr;

  bool wait(const std::function<bool()> &done, int milliseconds) override;
  bool waitForSockets(const std::function<bool()> &done, int milliseconds) override;
  bool poll() override;

protected:
  bool pause(int milliseconds) override;
  long milliseconds() override { return machine_.milliseconds(); }
  bool due(const SocketEvent &event) override { return realSockets ? realSockets->due(event) : network_.due(event); }
  WindowId focused() override { return windows_.current(); }
  bool edit(const KeyDown &key, const Typed *character) override { return windows_.edit(key, character); }

private:
  SimulatedMachine &machine_;
  SimulatedNetwork &network_;
  ScreenlessWindows &windows_;
  int waits_ = 0; // calls of wait() that are running, one inside the other
};

class SimulatedDesktop {
public:
  SimulatedMachine machine;
  SimulatedLoop loop{machine, network, windows};
  SimulatedNetwork network{loop};
  ScreenlessWindows windows{loop};
  ScreenlessMenus menus;
  SimulatedDialogs dialogs;
  ScreenlessPrinters printers;
  Desktop interface { loop, network, machine, windows, menus, dialogs, printers };

  // Each of these does what a user does, and returns when the program has handled all events that follow.
  void type(Bytes text, bool ctrl = false); // types into the current window
  void press(Key key, bool shift = false, bool ctrl = false);
  void backspace();
  void click(WindowId window, Point at, bool shift = false, bool ctrl = false);
  void doubleClick(WindowId window, Point at);
  void clickText(WindowId window, Bytes text); // clicks the middle of a text that the window shows
  void choose(Bytes menuLine);                 // chooses an enabled line of a menu by its label
  void command(int number);
  void chooseLine(ControlId list, Bytes line); // selects the line and double-clicks it
  void closeWindow(WindowId window);           // clicks its close button
  void scroll(ControlId bar, ScrollStep step, int position = 0);

private:
  void happen(std::vector<Event> events);
};

} // namespace desk

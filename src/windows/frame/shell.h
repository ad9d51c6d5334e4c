// The state of the program as a whole, for the code of src/windows.
#pragma once

#include "windows/window/window.h"

struct Shell {
  bool loggedIn = false;
  int module = 0;             // the current module, see modules.h
  Window current = 0;         // the active window inside the program's main window
  bool starting = false;      // no database is open yet
  bool quit = false;          // QuitProgram was called: every event loop ends
  bool modal = false;         // only one window takes input, such as the login
  bool modalDone = false;     // EndModal was called: the event loop of the modal window ends
  bool jobRunning = false;    // a report, export, import or maintenance runs, see jobs.h
  bool looksAround = false;   // a running job has called PollUserBreak, which is handling events
  int eventsAtHand = 0;       // number of events being handled; 2: a click came while another event runs a job
  bool closeAfterJob = false; // the user closed the program's main window while a job ran
  bool menusRest = false;     // menus and record buttons are disabled while a report is written
  // Set it when other commands may have become possible. When the current event is over, buttons and menus are updated.
  bool commandsChanged = false;
  bool repaintPending = false; // some window has its repaint flag set

  bool ctrl = false;     // the Ctrl key is held
  Window underlined = 0; // window that underlines the key letters of its controls while Ctrl and Shift are held
};
extern Shell shell;

// False while this client waits for its server, or while this server runs a request of a client. While it is false,
// commands, clicks and keys are ignored.
bool IsIdle();

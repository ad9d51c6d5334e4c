// What the program as a whole is doing, for the code of this room.
#pragma once

#include "windows/window/window.h"

struct Shell {
  bool loggedIn = false;
  int module = 0;             // in which the user works, see modules.h
  Window current = 0;         // the child window that is active
  bool starting = false;      // no database is open yet
  bool quit = false;          // ends every loop (QuitProgram)
  bool modal = false;         // a loop for one window runs, such as that of the login
  bool modalDone = false;     // ends it
  bool jobRunning = false;    // see jobs.h
  bool looksAround = false;   // long work looks at what the user does, and has to go on
  int eventsAtHand = 0;       // more than one while long work looks at what the user does, or a message is shown
  bool closeAfterJob = false; // the user has closed the frame meanwhile
  bool menusRest = false;     // while a report is written, with the buttons
  // Other commands may have become possible: buttons and menus are set when the event at hand is over.
  bool commandsChanged = false;
  bool repaintPending = false; // some window has its repaint flag set

  bool ctrl = false;     // is held
  Window underlined = 0; // shows the letters of its controls, while Ctrl and Shift are held
};
extern Shell shell;

// No request waits for the server's answer, and none of a client runs here. Otherwise commands, clicks and keys do nothing.
bool IsIdle();

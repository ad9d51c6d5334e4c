// Message boxes, the log, waiting, random numbers and starting programs. File dialogs and ports are in core/files.h,
// print jobs in core/printing.h.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "core/text.h"
#include "desk/desktop.h"

// The desktop that the program runs on, set once at start; tests set a simulated one. Command-line tools have none:
// they write messages to the error output and keep no log.
extern desk::Desktop *desktop;

// Writes a line to ovrin.log in the program's folder: date, time, user, the language text with the number `textNumber`
// (0: none), and `text`. Lines are cut off after 255 characters.
void M4Log(int textNumber, std::string_view text = {});
// M4ErrorLogged writes a failure to the log. It also shows the text to the user, unless the program runs as a server.
bool M4ErrorLogged(std::string_view text); // false: the user closed the message with Esc
bool M4ErrorBox(std::string_view text);
void M4TellBox(std::string_view text); // for good news, such as a completed job
desk::Answer M4AskYesNoCancel(std::string_view text, desk::Answer proposed = desk::Answer::yes);

void M4SeedRandom();                                        // seeds M4Random from the clock, at start
std::int32_t M4Random(std::int32_t low, std::int32_t high); // `low` is possible, `high` is not

void M4WaitTicks(int milliseconds); // waits without handling events
void WaitNextSecond();              // so that files that are named by the clock get different names

[[noreturn]] void M4Exit(int code = 0); // ends at once, so that nothing more is written to a damaged database

// Runs the command in the first line of link.ini, if there is such a file in the program's folder. The command is not
// passed to a shell, so it cannot use pipes or variables.
void StartLinkedProgram();

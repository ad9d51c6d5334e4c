// The desktop on Qt 6. No Qt type shows here: main and the tests that need real windows open it, everybody else
// knows desk::Desktop only.
#pragma once

#include "desk/desktop.h"

namespace desk {

std::shared_ptr<Desktop> OpenQtDesktop(int &argc, char **argv);

// A window's picture as it stands, with its frame and controls: for tests and for the manual.
bool SaveScreenshot(Desktop &, WindowId, const std::filesystem::path &png);

// The choice of a PDF in place of a printer.
PageSetup PrintToFile(const std::filesystem::path &pdf);

// Where the setup says, and nobody is asked. Null: there is no such printer.
std::unique_ptr<PrintJob> StartUnattended(Bytes title, const PageSetup &, Margins);

} // namespace desk

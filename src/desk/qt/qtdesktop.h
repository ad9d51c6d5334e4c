// The desktop on Qt 6. Only main and the tests that need real windows use this header, which has no Qt types in it. All
// other code uses desk::Desktop.
#pragma once

#include "desk/desktop.h"

namespace desk {

std::shared_ptr<Desktop> OpenQtDesktop(int &argc, char **argv);

// Saves a picture of a window as it is now, with its frame and controls: for tests and for the manual.
bool SaveScreenshot(Desktop &, WindowId, const std::filesystem::path &png);

// A page setup that prints to a PDF file instead of a printer.
PageSetup PrintToFile(const std::filesystem::path &pdf);

// Starts a print job without asking the user anything. Null: the printer in the setup does not exist.
std::unique_ptr<PrintJob> StartUnattended(Bytes title, const PageSetup &, Margins);

} // namespace desk

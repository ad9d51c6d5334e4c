// Printing. Every job is first written to a PDF file. When the file is complete, it is sent to the printer, unless the
// user has chosen to print to a file. So a cancelled job prints nothing.
#pragma once

#include "desk/qt/dialogs.h"

namespace desk {

// Lets the user choose printer, paper and copies. The dialog begins with the choice that is in PageSetup.
bool ChoosePrinter(Conversation &, PageSetup &);

// Starts a job for the printer or file in the setup. The printer has to exist.
std::unique_ptr<PrintJob> StartJob(Bytes title, const PageSetup &, Margins);

class QtPrinters final : public Printers {
public:
  QtPrinters(Conversation &conversation, Dialogs &dialogs) : conversation_(conversation), dialogs_(dialogs) {}

  std::unique_ptr<PrintJob> start(Bytes title, const PageSetup &, bool ask, Margins) override;

private:
  Conversation &conversation_;
  Dialogs &dialogs_;
};

} // namespace desk

// Printing. Every job is first written to a PDF file. This file is the result, or it goes to the printer's queue when
// it is complete. So a job that is cancelled prints nothing.
#pragma once

#include "desk/qt/dialogs.h"

namespace desk {

// Lets the user choose printer, paper and copies. The dialog begins with what is in the setup.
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

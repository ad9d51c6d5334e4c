// Printing. Every job is written as a PDF first; then it is the result or goes to the printer's queue as a whole, so
// a job that is cancelled leaves nothing behind.
#pragma once

#include "desk/qt/dialogs.h"

namespace desk {

// The user chooses printer, paper and copies; starts from what the setup holds.
bool ChoosePrinter(Conversation &, PageSetup &);

// A job for the printer or file of the setup, which is known to be there.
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

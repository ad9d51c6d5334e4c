// While a server makes a report of its own, it may have to do something for a client in between. The output of this
// work goes to the client. Afterwards the interrupted report continues with its own settings, number formats and
// output.
#pragma once

#include "core/text.h"

#include <functional>
#include <string_view>

// A client's request can interrupt a report that the server is making. Calls `work`, which serves the client, and then
// restores the settings and the output of the report.
void WithRunOfItsOwn(const std::function<void()> &work);

// Sends what is written from now on to this workstation. Returns false if no user is logged in there.
bool SendOutputTo(std::string_view workstation);

// As long as this object exists, output goes to `workstation`. If no user is logged in there, it goes to the client for
// which the server works.
class OutputAtWorkstation {
public:
  explicit OutputAtWorkstation(std::string_view workstation);
  ~OutputAtWorkstation();
  OutputAtWorkstation(const OutputAtWorkstation &) = delete;
};

// The user at the workstation that prints. Another user may have started the report.
str255 UserAtOutput();

// Waits until the workstation has printed or shown everything that was written. Returns false if its user has broken
// off, or it has lost the connection.
bool WaitUntilOutputIsTaken();

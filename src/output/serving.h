// A server may serve a client's request while it is in the middle of a report or job of its own. The output of the
// request goes to the client. Afterwards the interrupted report finds its specification, formats and output unchanged.
#pragma once

#include "core/text.h"

#include <functional>
#include <string_view>

// Calls `work`, which serves a request, and protects the interrupted report or job. To be set as aroundRequest
// (database/network/server.h).
void WithRunOfItsOwn(const std::function<void()> &work);

// Sends what the request writes from now on to this workstation. Returns false when no such workstation is logged in.
bool SendOutputTo(std::string_view workstation);

// Sends the output to `workstation` as long as this object exists. When that workstation is not logged in, the output
// goes to the client that is served.
class OutputAtWorkstation {
public:
  explicit OutputAtWorkstation(std::string_view workstation);
  ~OutputAtWorkstation();
  OutputAtWorkstation(const OutputAtWorkstation &) = delete;
};

// The user at the workstation that prints, who may not be the one who started the run.
str255 UserAtOutput();

// Waits until the workstation has printed or shown everything that the request has written. Returns false when the
// workstation has broken off or disconnected.
bool WaitUntilOutputIsTaken();

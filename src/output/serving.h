// A server may serve a client's request in the middle of a run of its own. What the request writes goes to the client.
// Afterwards the interrupted run finds its specification, formats and output unchanged.
#pragma once

#include "core/text.h"

#include <functional>
#include <string_view>

// For aroundRequest (database/network/server.h).
void WithRunOfItsOwn(const std::function<void()> &work);

// What the request writes from now on goes to the workstation of that name. False: it is not logged in.
bool SendOutputTo(std::string_view workstation);

// Sends the output there as long as this object exists. When that workstation is not logged in, the output goes to the
// client that is served.
class OutputAtWorkstation {
public:
  explicit OutputAtWorkstation(std::string_view workstation);
  ~OutputAtWorkstation();
  OutputAtWorkstation(const OutputAtWorkstation &) = delete;
};

// The user at the workstation that prints, who may not be the one who started the run.
str255 UserAtOutput();

// Waits until the workstation has carried out all that the request has written. False: it has broken off or
// disconnected.
bool WaitUntilOutputIsTaken();

// A server works for others in the middle of whatever it is doing. What they write goes to them, and the run that it has
// interrupted finds everything as it left it.
#pragma once

#include "core/text.h"

#include <functional>
#include <string_view>

// For aroundRequest (database/network/server.h).
void WithRunOfItsOwn(const std::function<void()> &work);

// What the request writes from now on goes to the workstation of that name. False: it is not logged in.
bool SendOutputTo(std::string_view workstation);

// The same for as long as this lives. Output for a workstation that is not logged in goes to the client that is served.
class OutputAtWorkstation {
public:
  explicit OutputAtWorkstation(std::string_view workstation);
  ~OutputAtWorkstation();
  OutputAtWorkstation(const OutputAtWorkstation &) = delete;
};

// Who works where the output goes: the workstation's user, not the one that it is made for.
str255 UserAtOutput();

// Until the workstation has carried out all that the request has written. False: it has broken off, or is gone.
bool WaitUntilOutputIsTaken();

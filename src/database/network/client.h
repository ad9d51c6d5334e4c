// A client's connection to its server. Requests go through requests.h. ConnectToServer and EndRemoteSession are
// declared in database/records/needs.h.
//
// Without its server a client can do nothing: when the connection or the session ends, the user gets a message, and the
// program quits. Until then every call fails.
#pragma once

#include "database/network/headers.h"

#include <functional>

void SetServerAddress(std::string_view host, int port);
bool LoginToServer(); // connects and begins a session, without a user yet; shows a message if it fails
bool IsConnected();
bool IsServerSilent(); // the user has been told that the server does not answer, and may want to quit

// Keeps a request that only reads, and sends it together with the next request that only reads. `reply` is not called
// if the server could not serve the request.
void SendAlong(RequestCode code, std::function<void(MessageWriter &)> body, std::function<void(MessageReader &)> reply);

// Carries out a report chunk (shows, prints or writes it), and returns whether the user broke off. Then the chunk is
// acknowledged. If it cannot be read, the connection ends.
inline bool (*replayChunk)(MessageReader &chunk) = nullptr;
// A chunk may come at any time, as other users can print at this workstation. If the client is not waiting for a job
// just then, the chunk waits for this call, which the program makes when it has nothing else to do.
void ReplayWaitingChunk();

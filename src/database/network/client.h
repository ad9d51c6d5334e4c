// A client's connection to its server. Requests go through requests.h; ConnectToServer and EndRemoteSession stand in
// database/records/needs.h.
//
// Without its server a client can do nothing: when the connection or the session ends, the user is told, the program
// quits, and every call until then fails.
#pragma once

#include "database/network/headers.h"

#include <functional>

void SetServerAddress(std::string_view host, int port);
bool LoginToServer(); // connects and makes a session, without a user yet; false: the user has been told
bool IsConnected();
bool IsServerSilent(); // a request waits for so long that the user has been told, who may want to leave

// A request that only reads, and goes with the next one that does. What it brings may be missing when that has been
// answered.
void SendAlong(RequestCode code, std::function<void(MessageWriter &)> body, std::function<void(MessageReader &)> reply);

// Carries out a report chunk and answers whether the user broke off. It is acknowledged afterwards. One that cannot be
// read ends the connection.
inline bool (*replayChunk)(MessageReader &chunk) = nullptr;
// A chunk may come at any time, when others print at this workstation. Unless a job is waited for it has to wait for this
// call, which is made when the program has nothing else to do.
void ReplayWaitingChunk();

// The connection of a client to its server. Requests are sent with the functions of requests.h. ConnectToServer and
// EndRemoteSession are declared in database/records/needs.h.
//
// A client cannot work without its server. If the connection ends, every call fails, and the program quits after a
// message to the user.
#pragma once

#include "database/network/headers.h"

#include <functional>

void SetServerAddress(std::string_view host, int port);
bool LoginToServer(); // connects to the server; the user logs in later. Shows a message if it fails
bool IsConnected();
// True while a message says that the server does not answer. Then the user can quit at once.
bool IsServerSilent();

// Keeps a small question to the server, and sends it together with the next request that only reads, to save time. The
// question must not change any data. `reply` is not called if the server is busy.
void SendAlong(RequestCode code, std::function<void(MessageWriter &)> body, std::function<void(MessageReader &)> reply);

// Prints, shows or writes a part of a report that the server has sent. Returns true if the user has pressed Esc: the
// client then tells the server to stop the report.
inline bool (*replayChunk)(MessageReader &chunk) = nullptr;
// The server can send a report at any time, as other users can print on the printer of this workstation. The program
// calls this function when it has nothing else to do, to print what has arrived.
void ReplayWaitingChunk();

// A client can only work with a server whose records have the same fields in the same positions. These functions
// compare checksums of the fields.
#pragma once

#include "core/text.h"
#include "definitions/descriptions.h"

// A client sends this in its login, in place of the number of a company. The server then answers with the checksum of
// its fields.
constexpr std::int16_t AsksForLayout = -1;
Str<30> OwnLayout();
// `told` is the server's checksum. An old server sends none: it has the fields of firstlayouts.h.
bool IsOwnLayout(std::string_view told);

// Called by a client. Returns whether the server has the same fields in this register or these settings. This can only
// be false if a script has described them. The first time that it is false, the user is shown a message.
bool IsAtServer(bool isBlock, std::int16_t number);
// True if the last call of IsAtServer returned false. A second call of WasRefused returns false.
bool WasRefused();
void ForgetAnswersOfServer();

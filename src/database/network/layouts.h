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

// Called by a client: whether the server has the same fields in this register or these settings. Only asks the server
// if a script has described them. If they differ, shows a message once.
bool IsAtServer(bool isBlock, std::int16_t number);
// Whether the last IsAtServer returned false. Calling this again returns false.
bool WasRefused();
void ForgetAnswersOfServer();

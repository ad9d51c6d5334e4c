// A client and its server can read each other's records only if both have the same fields in the same places. These
// functions compare that.
#pragma once

#include "core/text.h"
#include "definitions/descriptions.h"

// In its login a client sends this instead of the company's number, to get the mark of the server's layouts.
constexpr std::int16_t AsksForLayout = -1;
Str<30> OwnLayout();
bool IsOwnLayout(std::string_view told); // an old server sends nothing: it has the layouts of firstlayouts.h

// For clients: whether the server describes the register or block in the same way. The client asks the server only
// about registers and blocks that a script has described. If the descriptions differ, a message is shown once.
bool IsAtServer(bool isBlock, std::int16_t number);
bool WasRefused(); // whether the last IsAtServer returned false; a second call returns false
void ForgetAnswersOfServer();

// A client and its server can read each other's records only if both have the same fields in the same places.
#pragma once

#include "core/text.h"
#include "definitions/descriptions.h"

// In its login a client sends this instead of the company's number, to get the mark of the server's layouts.
constexpr std::int16_t AsksForLayout = -1;
Str<30> OwnLayout();
bool IsOwnLayout(std::string_view told); // empty: from an old server, which has the first layouts

// For clients: whether the server describes the register or block in the same way. The client asks the server only
// about those that a script has described. If it does not, a message is shown once.
bool IsAtServer(bool isBlock, std::int16_t number);
bool WasRefused(); // whether IsAtServer returned false the last time; true only once
void ForgetAnswersOfServer();

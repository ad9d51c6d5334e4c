// A client and its server read each other's records only when these lie alike.
#pragma once

#include "core/text.h"
#include "definitions/descriptions.h"

// At its login a client asks for the server's layout, in the place of the company.
constexpr std::int16_t AsksForLayout = -1;
Str<30> OwnLayout();
bool IsOwnLayout(std::string_view told); // nothing: by a server that knows none, and lies as companies first did

// In a client: whether the server has the register or block as it is here. Those that a script has described are asked
// for, and the user is told once when one is not.
bool IsAtServer(bool isBlock, std::int16_t number);
bool WasRefused(); // by the latest such answer; the next one has to come first
void ForgetAnswersOfServer();

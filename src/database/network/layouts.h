// A client can only work with a server whose records have the same fields in the same positions. These functions
// compare checksums of the fields.
#pragma once

#include "core/text.h"
#include "definitions/descriptions.h"

// A client must have the same fields as its server. To check this, it asks for the server's OwnLayout() when it logs
// in: it sends this number in place of a company number.
constexpr std::int16_t AsksForLayout = -1;
Str<30> OwnLayout(); // a checksum of all fields, except those that scripts describe
// Whether the server has the same fields as this program. `told` is the checksum of the server's fields. An old server
// sends an empty text: it has the fields of firstlayouts.h.
bool IsOwnLayout(std::string_view told);

// Called by a client. Returns whether the server has the same fields in this register or these settings. If not, tells
// the user once.
bool IsAtServer(bool isBlock, std::int16_t number);
// True if a request was not sent, because the server's fields differ from those of this program. A second call returns
// false.
bool WasRefused();
void ForgetAnswersOfServer();

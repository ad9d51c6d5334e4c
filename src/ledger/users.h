#pragma once

#include "registers/AccessVc.h"
#include "registers/UserVc.h"

// Puts a hash in the place of the password. The field keeps some stars, so that windows show that there is one.
void HashTypedPassword(UserVc &user);

// The row of an access group that refuses everything that no row after it allows.
constexpr std::int16_t EveryKind = 0;
inline const AccessVc::Row NoRights{.Kind = EveryKind, .Level = 0};

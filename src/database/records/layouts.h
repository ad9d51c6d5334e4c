// The layout of what the open company has stored follows the descriptions.
#pragma once

#include "database/engine/widening.h"

#include <string_view>

int FollowDescriptions(); // D4FollowDescriptions; the user sees how far it is, and may break it off

// ---- windows: how far a long job is
void ShowProgressText(std::string_view text);
void CloseProgressWindow();

// Adapts the records and settings that the open company has stored to the present descriptions, such as new fields.
#pragma once

#include "database/engine/widening.h"

#include <string_view>

int FollowDescriptions(); // D4FollowDescriptions with a progress window, in which the user can break it off

// ---- defined in windows/: the progress of long work
void ShowProgressText(std::string_view text);
void CloseProgressWindow();

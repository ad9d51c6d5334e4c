// Adapts stored records and settings to this version of the program, which may have added fields to them.
#pragma once

#include "database/engine/widening.h"

#include <string_view>

int FollowDescriptions(); // shows its progress; the user can break it off

// ---- defined in windows/: the progress of long work
void ShowProgressText(std::string_view text);
void CloseProgressWindow();

// A line that tells how far a long job is. Messages are in database/records/needs.h: ShowErrorMessage.
#pragma once

#include "windows/window.h"

void ShowProgressText(std::string_view text); // opens the window when needed, and shows the busy pointer
void CloseProgressWindow();
void DrawProgressText(Window window); // when it is painted anew

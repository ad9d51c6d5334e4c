// The line that tells how far a long job is: ShowProgressText and CloseProgressWindow.
#pragma once

#include "output/needs.h"
#include "windows/window/window.h"

void DrawProgressText(Window window); // when it is painted anew

// The window that tells what the program is.
#pragma once

#include "windows/window/contents.h"

extern const WindowContents AboutContents;

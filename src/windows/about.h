// The window that tells what the program is.
#pragma once

#include "windows/contents.h"

extern const WindowContents AboutContents;

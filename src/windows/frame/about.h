// The About window: name and version of the program.
#pragma once

#include "windows/window/contents.h"

extern const WindowContents AboutContents;

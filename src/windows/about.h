// Windows without fields, which the program draws itself: what it is, and what it does as a server.
#pragma once

#include "windows/contents.h"

extern const WindowContents AboutContents, ServerContents;

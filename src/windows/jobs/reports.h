// Report windows. The output room draws and searches them (output/reportwindow.h); here is what makes them windows.
#pragma once

#include "windows/window/contents.h"
#include "windows/window/events.h"

extern const WindowContents ReportContents;
std::span<const WindowRules> ReportWindowRules();

// The windows in which reports are shown: their menu and scrolling. src/output/ draws and searches the report
// (output/reportwindow.h).
#pragma once

#include "windows/window/contents.h"
#include "windows/window/events.h"

extern const WindowContents ReportContents;
std::span<const WindowRules> ReportWindowRules();

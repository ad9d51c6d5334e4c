// What the projects module exports for the tables of the system. app/wiring.cpp joins them.
#pragma once

#include "database/records/rules.h"
#include "windows/events.h"

std::span<const RegisterRules> ProjectRules();
std::span<const RegisterRules> TimeSheetRules();

std::span<const WindowRules> TimeSheetWindowRules();
std::span<const WindowRules> ProjectWorkWindowRules();

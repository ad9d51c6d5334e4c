// What the cash register exports for the tables of the system. app/wiring.cpp joins them.
#pragma once

#include "database/records/rules.h"
#include "windows/events.h"

std::span<const RegisterRules> CashRules();

std::span<const WindowRules> CashWindowRules();

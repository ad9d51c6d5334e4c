// The entry point of the payroll module: JoinPayroll() registers these tables at program start.
#pragma once

#include "database/records/rules.h"
#include "output/runs.h"
#include "windows/records/recordcommands.h"
#include "windows/window/events.h"

void JoinPayroll();

std::span<const RegisterRules> PaySlipRules();
std::span<const SettingsRules> PayrollSettingsRules();

std::span<const Run> PayrollMaintenances();

std::span<const ClassCommand> PayrollCommands();
std::span<const WindowRules> PayrollWindowRules();

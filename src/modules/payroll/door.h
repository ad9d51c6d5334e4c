// JoinPayroll() registers the business rules, jobs and commands of the payroll module with the program.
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

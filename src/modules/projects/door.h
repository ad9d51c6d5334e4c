// The door of projects, and the tables that it hands in.
#pragma once

#include "database/records/rules.h"
#include "ledger/records/actions.h"
#include "ledger/records/recordworks.h"
#include "output/runs.h"
#include "windows/records/recordcommands.h"
#include "windows/window/events.h"

void JoinProjects();

std::span<const RegisterRules> ProjectRules();
std::span<const RegisterRules> TimeSheetRules();

std::span<const WindowRules> TimeSheetWindowRules();
std::span<const WindowRules> ProjectWorkWindowRules();

std::span<const ClassCommand> ProjectCommands();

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
std::span<const RegisterRules> ProjectBudgetRules();
std::span<const RegisterRules> TimeSheetRules();
std::span<const RegisterRules> ProjectWorkRules();    // on the documents that bring work and costs
std::span<const RegisterRules> ProjectInvoiceRules(); // on invoices; before the rules of quantities

std::span<const RecordAction> TimeSheetActions();
std::span<const RecordWork> ProjectWorks();
std::span<const Run> ProjectMaintenances();
std::span<const Run> ProjectBatchJobs();

std::span<const WindowRules> TimeSheetWindowRules();
std::span<const WindowRules> ProjectWorkWindowRules();
std::span<const WindowRules> ProjectBudgetWindowRules();
std::span<const WindowRules> QuotationBudgetWindowRules();

std::span<const ClassCommand> ProjectCommands();

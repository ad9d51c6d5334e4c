// The door of projects, and the tables that it hands in. The way from an hour to its invoice:
//
//   timesheets.cpp      what may be registered, and how it is corrected
//   prices.h            what it is sold for
//   work.h              the transaction that every hour, expense and purchase becomes
//   budgets.h           what is invoiced as worked, and what at a fixed price
//   due.h               what a project has to invoice
//   projectinvoice.h    how that becomes the rows of an invoice; invoicing.cpp is the job
//   prepayments.h       what is invoiced beforehand, and deducted; prepaidtotals.h is what the project knows of it
//   invoicelinks.cpp    how the marks follow when the draft is changed or deleted
//   orderlinks.cpp      how its orders go along with it
//   sums.h, results.h   the figures of reports and documents
#pragma once

#include "database/records/rules.h"
#include "ledger/records/actions.h"
#include "ledger/records/recordworks.h"
#include "output/runs.h"
#include "windows/records/recordcommands.h"
#include "windows/window/events.h"

void JoinProjects();

void InvoiceProjects(const RcVc &spec);

std::span<const RegisterRules> ProjectRules();
std::span<const RegisterRules> ProjectBudgetRules();
std::span<const RegisterRules> WorkPriceRules();
std::span<const SettingsRules> WorkPriceSettings();
std::span<const RegisterRules> TimeSheetRules();
std::span<const RegisterRules> ProjectWorkRules();    // on the documents that bring work and costs
std::span<const RegisterRules> ProjectInvoiceRules(); // on invoices; before the rules of quantities
std::span<const RegisterRules> ProjectOrderRules();

std::span<const RecordAction> TimeSheetActions();
std::span<const RecordWork> ProjectWorks();
std::span<const Run> ProjectMaintenances();
std::span<const Run> ProjectBatchJobs();

std::span<const WindowRules> ProjectBudgetWindowRules();
std::span<const WindowRules> TimeSheetWindowRules();
std::span<const WindowRules> QuotationBudgetWindowRules();

std::span<const ClassCommand> ProjectCommands();

// JoinProjects() registers the rules, record actions, jobs and commands of the projects module. These files lead from
// an hour of work to its invoice:
//
//   timesheets.cpp      which work may be entered, and how it is corrected
//   prices.h            the sales prices of work
//   work.h              the project transaction that is made for every hour, expense and purchase
//   budgets.h           which work is invoiced as worked, and which at a fixed price
//   due.h               what a project has to invoice
//   projectinvoice.h    makes the invoice; the job that invoices projects is in invoicing.cpp
//   prepayments.h       prepayments that are invoiced, and deducted later; prepaidtotals.h has their totals
//   invoicelinks.cpp    corrects the marks on invoiced work after a draft invoice was changed or deleted
//   orderlinks.cpp      orders that get another customer or project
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
// rules for project transactions, which are made from time sheets, expenses and purchase invoices
std::span<const RegisterRules> ProjectWorkRules();
std::span<const RegisterRules> ProjectInvoiceRules();
std::span<const RegisterRules> ProjectOrderRules();

std::span<const RecordAction> TimeSheetActions();
std::span<const RecordWork> ProjectWorks();
std::span<const Run> ProjectMaintenances();
std::span<const Run> ProjectBatchJobs();

std::span<const WindowRules> ProjectBudgetWindowRules();
std::span<const WindowRules> TimeSheetWindowRules();
std::span<const WindowRules> QuotationBudgetWindowRules();

std::span<const ClassCommand> ProjectCommands();

// Declares the financial statements and key figures, and JoinStatements(), which adds them to the list of reports. Each
// company defines their rows and formulas by itself.
#pragma once

#include "definitions/script/builtins.h"
#include "output/runs.h"

void JoinStatements();

void BalanceSheet(RcVc &spec);
void IncomeStatement(RcVc &spec);
void KeyFigures(const RcVc &spec);
void VATReport(const RcVc &spec);

// Each company can define five reports of each of these kinds, numbered from here on.
constexpr int firstOwnKeyFigures = 37, firstOwnBalanceSheet = 42, firstOwnIncomeStatement = 47;
void OwnKeyFigures(const RcVc &spec);
void OwnBalanceSheet(RcVc &spec);
void OwnIncomeStatement(RcVc &spec);

// The title of a statement: what the user has typed, or has stored in the settings "Report favourites". Otherwise the
// name of the report.
std::string TitleOf(const RcVc &spec);

std::span<const ScriptBuiltin> ScriptBalanceCalls();

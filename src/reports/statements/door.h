// The door of the financial statements and key figures, whose rows and formulas each company writes for itself.
#pragma once

#include "definitions/script/builtins.h"
#include "output/runs.h"

void JoinStatements();

void BalanceSheet(RcVc &spec);
void IncomeStatement(RcVc &spec);
void KeyFigures(const RcVc &spec);
void VATReport(const RcVc &spec);

// Five more of each kind, with the numbers from these on.
constexpr int firstOwnKeyFigures = 37, firstOwnBalanceSheet = 42, firstOwnIncomeStatement = 47;
void OwnKeyFigures(const RcVc &spec);
void OwnBalanceSheet(RcVc &spec);
void OwnIncomeStatement(RcVc &spec);

// The one that was typed, else the one among the favourites, else the name in the list of reports.
std::string TitleOf(const RcVc &spec);

std::span<const ScriptBuiltin> ScriptBalanceCalls();

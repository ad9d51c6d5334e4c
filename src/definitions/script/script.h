// Runs what users write in the script language: formulas in amounts and settings, and scripts of their own.
//
// A mistake is shown and logged, and ends only that formula or script. docs/script.md describes the language.
#pragma once

#include "core/m4val.h"
#include "definitions/fieldtypes.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>

// ---- formulas ------------------------------------------------------------------------------------------------

// The value of a formula as text; real numbers are rounded to `decimals`. Returns the formula itself if it has a
// mistake.
str255 EvalExprStr(std::string_view formula, int decimals = 2);
// The value of a formula as an amount: blank if the formula is empty or divides by zero, std::nullopt if it has a
// mistake.
std::optional<m4val> EvalAmount(std::string_view formula);

// If the user has typed a formula into an amount field, returns its value as text. Returns any other text unchanged. If
// the formula asks for the balance of an account, it gets today's balance.
str255 EntryExpression(FieldType type, std::string_view typed);

// ---- scripts -------------------------------------------------------------------------------------------------

// Compiles and runs a file of the program's folder. False when it is not there or has a mistake.
bool RunScriptFile(std::string_view name);

// Loads script files, whose exported procedures other scripts can then call by name. Forgets the files that were loaded
// before. Leaves out a file with a mistake.
void LoadScriptModules(std::span<const std::string> files);

// Shows and logs a message about a mistake in a script.
void TellOfScript(std::string_view message);

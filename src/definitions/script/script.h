// What people write in the script language: formulas in amounts and settings, and the site's own scripts.
//
// A mistake in one of them is shown and logged, and ends that formula or script; nothing else comes of it.
// docs/script.md tells the language.
#pragma once

#include "core/m4val.h"
#include "definitions/fieldtypes.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>

// ---- formulas ------------------------------------------------------------------------------------------------

// The value of a formula as a text, real numbers with so many decimals. A formula with a mistake comes back as it is.
str255 EvalExprStr(std::string_view formula, int decimals = 2);
// The same as an amount: blank for an empty formula, and for one that divides by zero. Nothing when it has a mistake.
std::optional<m4val> EvalAmount(std::string_view formula);

// What a user typed into a field: where an amount belongs and no number stands, it is worked out as a formula.
// Balances in it are those of today.
str255 EntryExpression(FieldType type, std::string_view typed);

// ---- scripts -------------------------------------------------------------------------------------------------

// Compiles and runs a file of the program's folder. False when it is not there or has a mistake.
bool RunScriptFile(std::string_view name);

// The files whose exported procedures other scripts call by name. They take the place of those before; one with a
// mistake is left out.
void LoadScriptModules(std::span<const std::string> files);

// Shows and logs what a script has to say, or what is wrong with it.
void TellOfScript(std::string_view message);

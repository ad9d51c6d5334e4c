// Lays out the windows of language/windows/, all by the same rules: forms have columns (formlayout.h), boxes are as
// wide as their values, rows and lists fill the window. If a window looks wrong, change the rule if that makes other
// windows better, too. Otherwise write `|` or `size` in the source of the window.
#pragma once

#include "definitions/compiler/windowsource.h"

class LanguageBuilder;

void LayOutWindows(const WindowSources &sources, LanguageBuilder &builder, Faults &faults);

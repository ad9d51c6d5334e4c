// Lays out the windows of language/windows/, all by the same rules: forms in columns (formlayout.h), boxes as wide as
// what they hold, rows and lists that fill the window, choices of a run in frames. Where a window looks wrong, mend the
// rule if others gain by it; a `|` or `size` in the source is for the rest.
#pragma once

#include "definitions/compiler/windowsource.h"

class LanguageBuilder;

void LayOutWindows(const WindowSources &sources, LanguageBuilder &builder, Faults &faults);

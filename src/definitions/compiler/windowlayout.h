// Lays out the windows of language/windows/, all by the same rules. To change only one window, write `|` (new column)
// or `size` in its source.
#pragma once

#include "definitions/compiler/windowsource.h"

class LanguageBuilder;

void LayOutWindows(const WindowSources &sources, LanguageBuilder &builder, Faults &faults);

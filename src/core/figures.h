// Figures in windows: they end where others do.
#pragma once

#include "desk/desktop.h"

#include <string_view>

void PortDrawTextUpTo(int right, int y, std::string_view text); // as PortDrawText, which begins at its place
void AlignEditorRight(desk::ControlId editor);

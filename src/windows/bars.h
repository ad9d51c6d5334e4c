// The bars of the frame: record commands, arrows and company above, icons and status line below.
#pragma once

#include "desk/desktop.h"

int BottomBarHeight();
void CreateToolBars();
void PaintBar(desk::WindowId bar);
void BarMouse(const desk::Mouse &mouse);
void BarButton(desk::ControlId button);
void UpdateToolbarButtons(); // to what is possible in the current window
void InvalidateDesktop();    // paints both anew

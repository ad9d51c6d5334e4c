// The bars of the frame: record commands, arrows, printing and the company above; icons and the status line below. The
// window class ToolBarClass describes them.
#pragma once

#include "desk/desktop.h"

int BottomBarHeight();
void CreateToolBars(); // when the frame is open
void PaintBar(desk::WindowId bar);
void BarMouse(const desk::Mouse &mouse);
void BarButton(desk::ControlId button);
void UpdateToolbarButtons(); // to what is possible in the current window
void InvalidateDesktop();    // paints both anew

// In the status line, until the user does something else. It needs no answer.
void ShowInStatusLine(std::string_view text);
void ForgetStatus();

// The two bars of the program's main window. The upper bar has buttons for record commands, arrows, printing, and the
// company's name. The lower bar has icons and the status line.
#pragma once

#include "desk/desktop.h"

int BottomBarHeight();
void CreateToolBars(); // call this after OpenFrame()
void PaintBar(desk::WindowId bar);
void BarMouse(const desk::Mouse &mouse);
void BarButton(desk::ControlId button);
void UpdateToolbarButtons(); // enables the buttons that the current window can use
void InvalidateDesktop();    // repaints the upper and the lower bar

// Shows a text in the status line until the user's next key or click. Unlike a message box it needs no answer.
void ShowInStatusLine(std::string_view text);
void ForgetStatus();

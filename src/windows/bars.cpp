/*
 * Gives the bottom bar's height, which depends on the edition; the other calls have no effect.
 */
#include "windows/bars.h"

#include "definitions/language.h"

int BottomBarHeight() { return IsSmallEdition() ? 22 : 70; }
void CreateToolBars() {}
void PaintBar(desk::WindowId) {}
void BarMouse(const desk::Mouse &) {}
void BarButton(desk::ControlId) {}
void UpdateToolbarButtons() {}
void InvalidateDesktop() {}

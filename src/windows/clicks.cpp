/*
 * Answers mouse calls with fixed results: no item counts as pressed, and every control may be
 * used.
 */
#include "windows/clicks.h"

void WindowClick(Window, desk::Point, MouseKeys) {}
bool PressWindowItem(Window, desk::Point, MouseKeys) { return {}; }
void TrackWindowItem(Window, desk::Point) {}
void ReleaseWindowItem(Window, desk::Point) {}
bool IsItemPressed() { return {}; }
bool CheckControlUse(Window, int) { return true; }
void OnButtonPressed(Window, int) {}
void OnControlChanged(Window, int, bool) {}

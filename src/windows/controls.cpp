#include "windows/controls.h"

void CreateItemControls(Window, bool) {}
void DrawPushButton(Window, const Rect &, std::string_view, ButtonLook) {}
void DrawTabButton(Window, const Rect &, std::string_view, ButtonLook, int) {}
void DrawPageTab(Window, const Rect &, std::string_view, ButtonLook, int) {}
void DrawSunkenFrame(const Rect &) {}
void EnableItem(Window, int, bool) {}
void SelectTab(Window, int, bool) {}

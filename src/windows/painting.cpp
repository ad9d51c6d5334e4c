#include "windows/painting.h"

void PaintWindowStatics(Window) {}
void PaintWindowContents(Window) {}
void DrawControls(Window, bool) {}
void DrawMnemonics(Window, bool) {}
void DrawRegisterIcons(Window, bool) {}
void DrawGroupBox(const Rect &, std::string_view) {}
Arrows ArrowState(Window) { return {}; }

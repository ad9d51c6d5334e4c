#include "windows/typing.h"

void TypeChar(Window, char) {}
void TypeIntoFocusField(Window, std::string_view) {}
void ClosePickWindow(Window, std::string_view) {}
void PasteSpecial(Window) {}

#include "windows/keys.h"

bool KeyPreTranslate(const desk::KeyDown &) { return {}; }
bool TypedCharacter(const desk::Typed &) { return {}; }
bool WindowKey(Window, int, bool) { return {}; }
void MnemonicKey(Window, char) {}
void MoveFocus(Window, FocusMove) {}

// The program calls these functions for each key, before the text editor or list that has the focus gets it. True: the
// key was handled, and the editor or list does not get it.
#pragma once

#include "windows/window/window.h"

bool KeyPreTranslate(const desk::KeyDown &key);
bool TypedCharacter(const desk::Typed &typed);

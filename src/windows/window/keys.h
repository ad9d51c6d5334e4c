// Handle keys before any control of the desktop gets them. True: the key was used.
#pragma once

#include "windows/window/window.h"

bool KeyPreTranslate(const desk::KeyDown &key);
bool TypedCharacter(const desk::Typed &typed);

// Keys are looked at before any control gets them. True: taken.
#pragma once

#include "windows/window/window.h"

bool KeyPreTranslate(const desk::KeyDown &key);
bool TypedCharacter(const desk::Typed &typed);

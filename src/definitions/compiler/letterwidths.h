// How wide texts are on the screen, for the layout of windows: the build tool has no fonts.
#pragma once

#include <string_view>

// The width in pixels of a UTF-8 text in bold letters, as in captions. Texts that are not bold need hardly less room.
int TextWidth(std::string_view text);

// How wide texts are on the screen, for the layout of windows: the build tool has no fonts.
#pragma once

#include <string_view>

// In pixels, of a caption; other texts of the same face are hardly narrower. UTF-8.
int TextWidth(std::string_view text);

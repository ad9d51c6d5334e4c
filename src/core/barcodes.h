// Bar codes. Documents write them as texts for bar-code fonts; no such font is installed, so a text in one of the faces
// "Code 39", "EAN-13" and "Code 128" is drawn as the bars that the font would have.
#pragma once

#include <string>
#include <string_view>

bool IsBarCodeFace(std::string_view face);

// The widths of the bars and the spaces between them, beginning with a bar. Each is a digit: how many times as wide as
// the thinnest bar (a module). Empty when the bar code cannot show the text.
std::string BarWidths(std::string_view face, std::string_view text);

constexpr int quietZone = 11; // modules of white that a scanner needs on both sides

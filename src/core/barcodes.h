// Bar codes. Printed documents contain them as texts in the fonts "Code 39", "EAN-13" and "Code 128". These fonts are
// not installed: the program draws the bars itself.
#pragma once

#include <string>
#include <string_view>

bool IsBarCodeFace(std::string_view face);

// Returns the widths of the bars and of the spaces between them, beginning with a bar. Each width is a digit: how many
// times as wide as the thinnest bar. `face` is the name of the font, such as "Code 39". Returns an empty text if `text`
// has a character that this bar code lacks.
std::string BarWidths(std::string_view face, std::string_view text);

constexpr int quietZone = 11; // white space that a scanner needs on both sides; 11 times the width of the thinnest bar

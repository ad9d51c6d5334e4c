// Bar codes. Printed documents contain them as texts in the fonts "Code 39", "EAN-13" and "Code 128". These fonts are
// not installed: the program draws the bars itself.
#pragma once

#include <string>
#include <string_view>

bool IsBarCodeFace(std::string_view face);

// Returns the widths of bars and spaces in turn, a digit each; 1 is the thinnest. The result is empty if the bar code
// lacks a character of `text`.
std::string BarWidths(std::string_view face, std::string_view text);

constexpr int quietZone = 11; // white space that a scanner needs on both sides; 11 times the width of the thinnest bar

// Where the tests find what they do not make themselves. The paths are known to paths.cpp alone, so that tests compile
// to the same in every checkout.
#pragma once

#include <string>

std::string SourceFile(const std::string &name); // such as "language/characters.txt"
std::string BuiltFile(const std::string &name);  // such as "LOENG.WIN"

// Paths of files in the source tree and in the build folder. Only paths.cpp contains the names of these folders, so all
// other files of the tests compile to the same code in every checkout.
#pragma once

#include <string>

std::string SourceFile(const std::string &name); // such as "language/characters.txt"
std::string BuiltFile(const std::string &name);  // such as "LOENG.WIN"

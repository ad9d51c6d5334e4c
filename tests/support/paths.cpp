/*
 * Puts the source or build folder before a name; both macros must be string literals, since they
 * are joined to "/" by the compiler.
 */
#include "support/paths.h"

std::string SourceFile(const std::string &name) { return OVRIN_SOURCE "/" + name; }
std::string BuiltFile(const std::string &name) { return OVRIN_BUILD "/" + name; }

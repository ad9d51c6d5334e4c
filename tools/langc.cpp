// langc: makes from language/ what the program loads, and the headers that it is compiled with.
//
//   langc language build
#include "definitions/build/headerwriter.h"

#include <cstdio>

int main(int count, char **arguments) {
  if (count != 3) {
    std::fprintf(stderr, "langc <folder of the sources> <folder for what is made>\n");
    return 2;
  }
  Faults faults;
  const DescriptionReader descriptions(arguments[1], faults);
  for (const std::string &fault : faults.list()) std::fprintf(stderr, "%s\n", fault.c_str());
  if (!faults.list().empty()) return 1;
  WriteHeaders(descriptions, std::filesystem::path(arguments[2]) / "generated");
}

#include "output/codelists.h"

#include "core/trimmed.h"

#include <algorithm>

CodeList ParseCodeList(std::string_view text) {
  CodeList codes;
  TextReader reader(text);
  std::size_t count = 0;
  for (std::string_view item; count < codes.size() && !(item = reader.listItem()).empty(); count++)
    codes[count] = UpcasePStr(Trimmed(item));
  std::stable_sort(codes.begin(), codes.begin() + count,
                   [](const auto &a, const auto &b) { return PStrCompareBytes(a, b) < 0; });
  return codes;
}

bool CodeListContainsAll(const CodeList &wanted, std::string_view text) {
  const CodeList codes = ParseCodeList(text);
  return std::all_of(wanted.begin(), wanted.end(), [&](const auto &code) {
    return code.empty() || std::find(codes.begin(), codes.end(), code) != codes.end();
  });
}

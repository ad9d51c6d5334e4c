// A trait is a property of a whole register, settings block or window, written in its source as a line such as `is
// derived`. The generated headers have a list for each trait: RegisterTrait::derived has the numbers of all derived
// registers.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

struct Trait {
  std::string_view word, meaning;
};

struct TraitHolder {
  int number;
  const std::vector<std::string> &traits;
};
// Returns C++ code: for each trait an array with the numbers of the registers, settings or windows that have it.
std::string TraitLists(std::span<const Trait> traits, std::string_view type, const std::vector<TraitHolder> &holders);

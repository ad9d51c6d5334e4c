// What holds for a register, a group of settings or a window as a whole: a line such as `is derived`. Code that serves any
// of them finds their numbers in a header, as RegisterTrait::derived.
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
// The list of numbers for each trait.
std::string TraitLists(std::span<const Trait> traits, std::string_view type, const std::vector<TraitHolder> &holders);

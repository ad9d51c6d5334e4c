// Passwords are kept as salted hashes; nobody can read them back.
#pragma once

#include "definitions/descriptions.h"

#include <string>
#include <string_view>
#include <vector>

// What to store for a password, a different text each time. "*", which no password matches, when the system refuses.
std::string HashPassword(std::string_view password);
// A user without a hash has no password, not an empty one: nothing matches it. The time does not tell that.
bool PasswordMatches(std::string_view password, std::string_view hash);

// What stands for every password, and for its hash, in a record that leaves the server: not even their length is told.
constexpr std::string_view HiddenPassword = "********";
void HidePasswords(Register number, void *record);
void KeepHiddenPasswords(Register number, const void *stored, void *record); // in one that comes back

// Storing puts something else in the place of what was typed. When a store is refused, that is typed still.
class TypedPasswords {
public:
  TypedPasswords(Register number, void *record);
  void putBack() const;

private:
  std::vector<std::pair<std::byte *, std::string>> fields_;
};

// Passwords are kept as salted hashes; nobody can read them back.
#pragma once

#include <string>
#include <string_view>

// What to store for a password, a different text each time. "*", which no password matches, when the system refuses.
std::string HashPassword(std::string_view password);
// A user without a hash has no password, not an empty one: nothing matches it.
bool PasswordMatches(std::string_view password, std::string_view hash);

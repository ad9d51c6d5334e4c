// Passwords are kept as salted hashes; nobody can read them back.
#pragma once

#include "definitions/descriptions.h"

#include <string>
#include <string_view>
#include <vector>

// Returns the hash to store for a password, a different one each time. Returns "*", which no password matches, if the
// system cannot make a hash.
std::string HashPassword(std::string_view password);
// No password matches an empty hash, not even an empty password. The check then takes as long as with a hash, so that
// the time does not show which users have no password.
bool PasswordMatches(std::string_view password, std::string_view hash);

// HidePasswords puts this in place of every password and hash in a record that leaves the server, so that not even
// their length is seen. When a client sends the record back, KeepHiddenPasswords restores the stored ones.
constexpr std::string_view HiddenPassword = "********";
void HidePasswords(Register number, void *record);
void KeepHiddenPasswords(Register number, const void *stored, void *record);

// Remembers the passwords that the user has typed into a record. Storing the record replaces them by their hashes. If
// the record is refused, putBack restores what was typed.
class TypedPasswords {
public:
  TypedPasswords(Register number, void *record);
  void putBack() const;

private:
  std::vector<std::pair<std::byte *, std::string>> fields_;
};

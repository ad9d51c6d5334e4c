#include "definitions/passwords.h"

#include "definitions/fieldtypes.h"

#include <crypt.h>
#include <cstring>
#include <memory>

namespace {

constexpr const char *Refused = "*";

// `setting` names the hash method and holds the salt. Every hash begins with its setting, so a hash can be passed, too.
std::string Crypt(std::string_view password, const std::string &setting) {
  if (password.find('\0') != password.npos) return Refused; // crypt_r would ignore what stands behind the zero
  const auto room = std::make_unique<crypt_data>();
  const char *hash = crypt_r(std::string(password).c_str(), setting.c_str(), room.get());
  return hash && hash[0] != '*' ? hash : Refused;
}

} // namespace

std::string HashPassword(std::string_view password) {
  char salt[CRYPT_GENSALT_OUTPUT_SIZE];
  if (!crypt_gensalt_rn(nullptr, 0, nullptr, 0, salt, sizeof salt)) return Refused;
  return Crypt(password, salt);
}

bool PasswordMatches(std::string_view password, std::string_view hash) {
  if (hash.starts_with('$')) return Crypt(password, std::string(hash)) == hash;
  HashPassword(password); // so that the answer takes as long as if there were a hash
  return false;
}

void HidePasswords(Register number, void *record) {
  const str255 stars(HiddenPassword);
  for (const FieldDesc &field : DescribeRecord(number).fields) {
    void *value = static_cast<std::byte *>(record) + field.offset;
    if (field.type != ftPassword || Field2Str(value, ftText).empty()) continue;
    std::memset(value, 0, 1 + field.length);
    CopyField(value, &stars, ftText, field.length);
  }
}

void KeepHiddenPasswords(Register number, const void *stored, void *record) {
  for (const FieldDesc &field : DescribeRecord(number).fields) {
    void *value = static_cast<std::byte *>(record) + field.offset;
    if (field.type == ftPassword && Field2Str(value, ftText) == HiddenPassword)
      std::memcpy(value, static_cast<const std::byte *>(stored) + field.offset, 1 + field.length);
  }
}

TypedPasswords::TypedPasswords(Register number, void *record) {
  for (const FieldDesc &field : DescribeRecord(number).fields) {
    std::byte *value = static_cast<std::byte *>(record) + field.offset;
    if (field.type == ftPassword)
      fields_.emplace_back(value, std::string(reinterpret_cast<char *>(value), 1 + field.length));
  }
}

void TypedPasswords::putBack() const {
  for (const auto &[value, typed] : fields_) std::memcpy(value, typed.data(), typed.size());
}

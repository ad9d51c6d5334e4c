// Users: their passwords are kept as salted hashes.
#include "ledger/users/users.h"

#include "database/network/server.h"
#include "database/records/rules.h"
#include "definitions/passwords.h"
#include "ledger/door.h"
#include "ledger/records/documentkinds.h"
#include "messages/Editing.h"

namespace {

// As long as there is nobody, everybody may work. One without a code would lock them all out.
int ValidatePerson(UserVc &user, const UserVc *, Occasion) {
  return user.UserCode.empty() ? SetFieldError(msg::PersonWithoutCode, &UserVc::UserCode) : 0;
}

bool HasCode(const UserVc &user) {
  if (user.UserCode.empty()) TellAtImportEnd(msg::PersonWithoutCode);
  return !user.UserCode.empty();
}

void HashNewPassword(UserVc &user) {
  const bool isCopy = user.Password == HiddenPassword && !user.PassHash.empty();
  if (!isCopy) HashTypedPassword(user);
}

// Nobody sets a hash but through a new password.
void KeepHash(const UserVc &stored, UserVc &user) {
  KeepHiddenPasswords(UserVc::number, &stored, &user);
  user.PassHash = stored.PassHash;
}

void HashChangedPassword(UserVc &user, const UserVc &stored, Recid) {
  if (user.Password != stored.Password) HashTypedPassword(user);
}

void PreferNoSeries(UserVc &user) {
  for (const DocumentKind &kind : DocumentKinds())
    if (kind.userStart) user.*kind.userStart = -1;
}

// He would go on working with the rights that he had.
void LogOut(const UserVc &user) {
  if (user.UserCode.empty()) return; // nobody's, as that of ADMIN
  AtEndOfHold([code = user.UserCode] {
    if (!Exists<UserVc>(code)) DropSessions([&](const Session &session) { return session.user == code; });
  });
}

} // namespace

void HashTypedPassword(UserVc &user) {
  if (user.Password == HiddenPassword) return LockOut(user); // nobody has typed them, and everybody could
  user.PassHash = HashPassword(user.Password);
  user.Password = user.Password.empty() ? std::string_view() : HiddenPassword;
}

void LockOut(UserVc &user) {
  user.Password = HiddenPassword;
  user.PassHash = "!"; // the hash of no password
}

std::span<const RegisterRules> UserRules() {
  static const RegisterRules rules[] = {
      Rules<UserVc>{
          .validate = ValidatePerson,
          .beforeInsert = HashNewPassword,
          .keep = KeepHash,
          .beforeUpdate = HashChangedPassword,
          .onDelete = LogOut,
          .defaults = PreferNoSeries,
          .mayImport = HasCode,
          .prepareImport = HashNewPassword,
      },
  };
  return rules;
}

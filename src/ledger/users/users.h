// Passwords of users, who keep nothing but a hash of them.
#pragma once

#include "registers/UserVc.h"

// Puts a hash in the place of the password. The field keeps some stars, so that windows show that there is one.
void HashTypedPassword(UserVc &user);
void LockOut(UserVc &user); // until somebody gives him a password

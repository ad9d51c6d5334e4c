// The question that a maintenance asks before it does something for the second time.
//
//   if (isRepeated && !UserAgrees(msg::WrittenOffAlready, text)) return;
//
// At first UserAgrees returns false, and the maintenance ends without having written anything, maybe at a server. Then
// the program in which the user works asks him, and runs the maintenance again if he agrees. When nobody can answer, it
// is not run again.
#pragma once

#include "registers/RcVc.h"

bool UserAgrees(int question, std::string_view text = {});

// ---- between the maintenance and the code that starts it ------------------------------------------------------------

extern str255 questionOfRun;                             // empty when nothing was asked
constexpr std::int16_t RcVc::*HasAgreed = &RcVc::Opt130; // set in the specification of the second run

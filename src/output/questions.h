// The question that a maintenance asks before it does something for the second time.
//
//   if (isRepeated && !UserAgrees(msg::WrittenOffAlready, text)) return;
//
// The first call of UserAgrees returns false, and the maintenance ends without having written anything. It may run at a
// server, so the question is asked later, by the program in which the user works. If he agrees, the maintenance is run
// again, and UserAgrees returns true. Without a user who can answer, it is not run again.
#pragma once

#include "registers/RcVc.h"

bool UserAgrees(int question, std::string_view text = {});

// ---- between the maintenance and the code that starts it ------------------------------------------------------------

extern str255 questionOfRun;                             // empty when nothing was asked
constexpr std::int16_t RcVc::*HasAgreed = &RcVc::Opt130; // set in the specification of the second run

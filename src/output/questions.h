// What a maintenance asks before it does something for the second time.
//
//   if (isRepeated && !UserAgrees(msg::WrittenOffAlready, text)) return;
//
// It ends there without having written anything, be that at a server. The program in which the user works asks him, and runs
// it again when he agrees. Nobody there to answer is a no.
#pragma once

#include "registers/RcVc.h"

bool UserAgrees(int question, std::string_view text = {});

// ---- between the run and the one who starts it ----------------------------------------------------------------------

extern str255 questionOfRun;                             // empty when it has asked nothing
constexpr std::int16_t RcVc::*HasAgreed = &RcVc::Opt130; // in the specification of the second run

// The question that a job asks before it does something for the second time.
//
//   if (isRepeated && !UserAgrees(msg::WrittenOffAlready, text)) return;
//
// The first call of UserAgrees returns false, and the job ends without having written anything. The question is asked
// only then, as the job may run on a server, and the user works at a client. If he agrees, the job is started again,
// and UserAgrees returns true.
#pragma once

#include "registers/RcVc.h"

bool UserAgrees(int question, std::string_view text = {});

// ---- between the job and the code that starts it --------------------------------------------------------------------

extern str255 questionOfRun;                             // the question to ask when the job has ended; empty: none
constexpr std::int16_t RcVc::*HasAgreed = &RcVc::Opt130; // set when the job is started again

// The question that a job asks before it does something for the second time.
//
//   if (isRepeated && !UserAgrees(msg::WrittenOffAlready, text)) return;
//
// A job may run on a server, and cannot ask the user at the client. So the first call returns false, and the job ends
// without having written anything. Then the user is asked. If he says yes, the job is run again, and the call returns
// true.
#pragma once

#include "registers/RcVc.h"

bool UserAgrees(int question, std::string_view text = {});

// ---- between the job and the code that starts it --------------------------------------------------------------------

extern str255 questionOfRun;                             // the question to ask when the job has ended; empty: none
constexpr std::int16_t RcVc::*HasAgreed = &RcVc::Opt130; // set if the user has answered yes to the job's question

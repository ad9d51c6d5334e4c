// Whether the long work that runs has been broken off: with Esc, by giving up a dialog, or because its output failed.
//
// Every long loop ends on it (PollUserBreak in definitions/needs.h looks for Esc meanwhile), and whoever starts long work
// clears it.
#pragma once

inline bool userBreak = false;

// What scripts need of the rooms above, besides definitions/needs.h.
#pragma once

// output: a script prints in a window and asks for balances of today, whatever ran before it.
void BeginRunOfScript();

// The door of runs: how a server does them for its clients, and how scripts write reports.
#pragma once

void JoinOutput();

// JoinOutput connects output/ with the network, so that a server runs reports and jobs for its clients, and with
// scripts, which can write reports. app/wiring.cpp calls it at start.
#pragma once

void JoinOutput();

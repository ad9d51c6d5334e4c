// The file of wages for the bank: app/wiring.cpp calls JoinPayrollFiles, which adds it to the program's exports.
#pragma once

void JoinPayrollFiles();

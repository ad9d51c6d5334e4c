// The door of the file of wages for the bank.
#pragma once

void JoinPayrollFiles();

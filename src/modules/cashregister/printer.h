// Prints on the receipt printer of a cash register, through the printer port that is open (core/files.h). There are two
// types of printer, 1 and 6. CashRegisterPrinterCommand (core/needs.h) sends a command as the bytes that the type
// understands.
#pragma once

#include <string_view>

extern int cashRegisterPrinterType; // the type of the connected printer: 1 or 6 (type1 and type6 in printer.cpp)

void WriteCashRegisterText(std::string_view text);
// Sends the start-up commands for both types of receipt printer. A printer ignores those of the other type.
void CashRegisterInit();

// Helps to find out which type of printer is connected. Step 0 prints a test line, and step 1 switches to the other
// type. Steps 2 and 3 send the two commands that end a receipt.
void CashRegisterTest(int step);

int ShowCashRegisterError(int code); // `code` is an error of the serial port; returns -1

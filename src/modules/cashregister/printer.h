// The printers of cash registers, on the port that is open (core/files.h). They are told what to do by short sequences of
// bytes, which differ by their type, 1 or 6: CashRegisterPrinterCommand in core/needs.h.
#pragma once

#include <string_view>

extern int cashRegisterPrinterType; // of the one that is there

void WriteCashRegisterText(std::string_view text);
void CashRegisterInit(); // for both types: each passes over what is meant for the other

// To find out which type is there. Step 0 prints a line, 1 goes over to the other type, 2 and 3 end the receipt.
void CashRegisterTest(int step);

int ShowCashRegisterError(int code); // of a serial port; the answer is -1

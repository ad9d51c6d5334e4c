// Printers that print plain characters, on a parallel or serial port.
#pragma once

#include "core/text.h"

// The port to which the next reports and documents for a line printer go, such as LPT1, or a file. With `cashRegister`
// the printer also gets the commands that end a receipt.
struct PrinterPortChoice {
  str255 name = "LPT1";
  bool cashRegister = false;
};
extern PrinterPortChoice printerPort;

// If the port cannot be written to, both functions show a message and break off the report or document.
void OpenLinePrinter();
void WriteToLinePrinter(std::string_view bytes);
// Prints `indentation` blanks and the line, without the blanks at its end. An accented letter that the printer lacks is
// printed as a plain letter with an accent over it.
void WritePrinterLine(std::string_view line, int indentation);

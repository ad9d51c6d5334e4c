// Printers that print plain characters, on a parallel or serial port.
#pragma once

#include "core/text.h"

// Where the next reports and documents for a line printer go: a port such as LPT1, or a file. A cash-register printer is
// told when its receipt ends.
struct PrinterPortChoice {
  str255 name = "LPT1";
  bool cashRegister = false;
};
extern PrinterPortChoice printerPort;

// They end the run with a message when the port cannot be written to.
void OpenLinePrinter();
void WriteToLinePrinter(std::string_view bytes);
// A line without the blanks at its end, behind an indentation. Letters and accents that the printer lacks are printed over
// each other.
void WritePrinterLine(std::string_view line, int indentation);

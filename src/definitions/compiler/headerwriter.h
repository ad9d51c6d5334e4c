// Writes a C++ header for each register and settings block, so that rules read `invoice->CustCode` and a wrong
// name does not compile: registers/InvoiceVc.h, blocks/StockBlock.h.
#pragma once

#include "definitions/compiler/descriptionreader.h"

// Leaves the files alone that would not change, so that only what depends on a change is compiled again.
void WriteHeaders(const DescriptionReader &descriptions, const std::filesystem::path &folder);

void WriteIfChanged(const std::filesystem::path &path, std::string_view content);

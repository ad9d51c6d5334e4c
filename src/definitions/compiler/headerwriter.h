// Writes a C++ header for each register and settings block, so that rules read `invoice->CustCode` and a wrong
// name does not compile: registers/InvoiceVc.h, blocks/StockBlock.h.
#pragma once

#include "definitions/compiler/descriptionreader.h"

// Writes only files whose content has changed, so that only code that includes them is compiled again.
void WriteHeaders(const DescriptionReader &descriptions, const std::filesystem::path &folder);

void WriteIfChanged(const std::filesystem::path &path, std::string_view content);

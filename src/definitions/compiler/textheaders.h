// Writes C++ headers with the names that texts and values have in their sources, so that rules can use
// `msg::OverCreditLimit` and `InvoiceKind::credit`: messages/Sales.h, texts/CustomerOpenInvoices.h,
// values/InvoiceKind.h, lists/documents.h.
#pragma once

#include "definitions/compiler/languagesources.h"

void WriteTextHeaders(const LanguageSources &sources, const std::filesystem::path &folder);

// Writes a header such as classes/sales.h for each file of language/windows/, with the names and numbers of its window
// classes.
void WriteWindowHeaders(const std::vector<WindowSource> &windows, const std::filesystem::path &folder);

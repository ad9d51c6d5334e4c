// Headers for the names that texts and values have in their sources, so that rules read `msg::OverCreditLimit` and
// `InvoiceKind::credit`: messages/Sales.h, texts/CustomerOpenInvoices.h, values/InvoiceKind.h, lists/documents.h.
#pragma once

#include "definitions/compiler/languagesources.h"

void WriteTextHeaders(const LanguageSources &sources, const std::filesystem::path &folder);

// classes/sales.h: the numbers of an area's windows by the names that scripts know them by.
void WriteWindowHeaders(const std::vector<WindowSource> &windows, const std::filesystem::path &folder);

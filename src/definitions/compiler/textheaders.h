// Headers for the names that texts and values have in their sources, so that rules read `msg::OverCreditLimit` and
// `InvoiceKind::credit`: messages.h, texts/CustomerOpenInvoices.h, values/InvoiceKind.h.
#pragma once

#include "definitions/compiler/textreader.h"
#include "definitions/compiler/windowsource.h"

void WriteTextHeaders(const std::vector<TextGroup> &messages, const std::vector<TextGroup> &texts,
                      const std::vector<TextGroup> &values, const std::filesystem::path &folder);

// windows/classes.h: the numbers of the windows by the names that scripts know them by.
void WriteWindowHeader(const std::vector<WindowSource> &windows, const std::filesystem::path &folder);

// Headers for the names that texts and values have in their sources, so that rules read `msg::OverCreditLimit` and
// `InvoiceKind::credit`: messages.h, texts/CustomerOpenInvoices.h, values/InvoiceKind.h.
#pragma once

#include "definitions/build/textreader.h"

void WriteTextHeaders(const std::vector<TextGroup> &messages, const std::vector<TextGroup> &texts,
                      const std::vector<TextGroup> &values, const std::filesystem::path &folder);

// Whether a code is in use, for rules of settings. The rules for codes of registers are in codesinuse.cpp.
#pragma once

#include <string_view>

// Whether the payment mode is used in a payment, or in a document that is paid at once, such as a cash invoice.
bool IsPaymentModeUsed(std::string_view code);

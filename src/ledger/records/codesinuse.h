// Whether a code is in use, for rules of settings. The rules for codes of registers are in codesinuse.cpp.
#pragma once

#include <string_view>

// Whether a payment has this payment mode, or a document that is paid at once has it in place of payment terms.
bool IsPaymentModeUsed(std::string_view code);

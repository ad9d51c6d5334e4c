// Whether a code is in use, for rules of settings. The rules for codes of registers are in codesinuse.cpp.
#pragma once

#include <string_view>

// Used in payments, or in place of payment terms in documents that are paid at once.
bool IsPaymentModeUsed(std::string_view code);

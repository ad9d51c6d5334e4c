// Codes that others name, where something besides a register has to know.
#pragma once

#include <string_view>

// By payments, or by documents that are paid at once and have it in place of payment terms.
bool IsPaymentModeUsed(std::string_view code);

// Whether codes of settings are in use. Codes that are in use must not be removed from the settings.
#pragma once

#include <string_view>

// Whether the payment mode is used in a payment, or in a document that is paid at once, such as a cash invoice.
bool IsPaymentModeUsed(std::string_view code);

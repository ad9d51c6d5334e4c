// Log lines about failed logins and other requests without a login. Their number is limited, so that they cannot fill
// the log.
#pragma once

#include <string_view>

// Like M4Log, but for events caused by clients that are not logged in: writes at most 50 lines a minute. When the
// server has stopped listening, call EndLogOfStrangers: it logs how many lines were left out.
void M4LogStranger(int textNumber, std::string_view text = {});
void EndLogOfStrangers();

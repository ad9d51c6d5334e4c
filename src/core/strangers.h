// Log lines about failed logins and other requests without a login. Their number is limited, so that they cannot fill
// the log.
#pragma once

#include <string_view>

// Does the same as M4Log, but writes at most 50 lines a minute. Later it logs how many lines were left out.
void M4LogStranger(int textNumber, std::string_view text = {});
void EndLogOfStrangers(); // call this when the server has stopped listening: it logs how many lines were left out

// Log lines about callers who have not logged in. Their number is limited, so that such callers cannot fill the log.
#pragma once

#include <string_view>

// As M4Log, but writes at most 50 of these lines a minute. It only counts the others, and later logs how many they
// were.
void M4LogStranger(int textNumber, std::string_view text = {});
void EndLogOfStrangers(); // call it when the server has stopped listening

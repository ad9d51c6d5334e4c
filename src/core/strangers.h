// What callers can cause who have not logged in, in the log.
#pragma once

#include <string_view>

// As M4Log does. Of more than a few in a minute the log tells only how many there were.
void M4LogStranger(int textNumber, std::string_view text = {});
void EndLogOfStrangers(); // nobody can call any more

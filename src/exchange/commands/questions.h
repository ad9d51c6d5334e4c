// Answers questions of other programs that cannot be answered by reading a record, such as the price of an item for a
// customer. They are sent with the command EXECUTECOMMAND.
#pragma once

#include "exchange/text/reader.h"

#include <optional>
#include <string>

// Answers the question with this name. The next lines of `request` have its details, such as the item and the customer.
// Returns nothing if the question is unknown or has no answer.
std::optional<std::string> AnswerQuestion(std::string_view name, ImportReader &request);

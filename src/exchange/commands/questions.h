// The questions that EXECUTECOMMAND can answer, such as prices and quantities, which do not stand in any single record.
#pragma once

#include "exchange/text/reader.h"

#include <optional>
#include <string>

// Reads the lines of the question from the request. Returns nothing if the question is unknown or has no answer.
std::optional<std::string> AnswerQuestion(std::string_view name, ImportReader &request);

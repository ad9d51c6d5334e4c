// What EXECUTECOMMAND can be asked: questions of business that no single record answers.
#pragma once

#include "exchange/text/reader.h"

#include <optional>
#include <string>

// Reads the lines of the question from the request. Nothing: no question has that name, or it has no answer.
std::optional<std::string> AnswerQuestion(std::string_view name, ImportReader &request);

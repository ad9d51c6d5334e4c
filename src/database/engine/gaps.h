// Sets the unused bytes between the fields of a record to zero before it is stored. Otherwise random bytes from memory
// would get into the file.
#pragma once

#include "definitions/descriptions.h"

void ClearGaps(const std::vector<Gap> &gaps, std::uint8_t *data);
void ClearGapsOfRows(const RowDesc &rows, std::uint8_t *data, std::int32_t size);

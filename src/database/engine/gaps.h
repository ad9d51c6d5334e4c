// Clears the bytes between the fields of a record before it is stored. Otherwise leftovers from memory would get into
// the file, and the same text files would not always make exactly the same company.
#pragma once

#include "definitions/descriptions.h"

void ClearGaps(const std::vector<Gap> &gaps, std::uint8_t *data);
void ClearGapsOfRows(const RowDesc &rows, std::uint8_t *data, std::int32_t size);

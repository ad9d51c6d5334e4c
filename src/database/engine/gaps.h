// What lies between the fields of a record is whatever the memory held. It is cleared on its way into the file, so that
// nothing strange gets there, and the same texts always make the same company.
#pragma once

#include "definitions/descriptions.h"

void ClearGaps(const std::vector<Gap> &gaps, std::uint8_t *data);
void ClearGapsOfRows(const RowDesc &rows, std::uint8_t *data, std::int32_t size);

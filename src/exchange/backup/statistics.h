// Statistics by month in text files. They are worked out from invoices, so a backup has them only once old ones have been
// deleted. Then they take the place of what its import has counted.
//
// Each has a section with a line for every month in which something happened: codes, first day of the month, amounts.
#pragma once

#include "definitions/descriptions.h"

class SectionFile;

void WriteStatistics(SectionFile &file);

bool IsStatistics(Register number);
void WriteMonthsOf(Register number, const void *statistics); // the lines of one record
void ReadStatistics(Register number, bool stores);           // the section whose name has just been read

// Saves monthly statistics in a backup if old invoices have been deleted: without them, a restore cannot compute the
// statistics.
//
// Each register has a section with a line for every month in which something happened: codes, first day of the month,
// amounts.
#pragma once

#include "definitions/descriptions.h"

class SectionFile;

void WriteStatistics(SectionFile &file);

bool IsStatistics(Register number);
void WriteMonthsOf(Register number, const void *statistics); // writes the lines of one record
// Reads the section whose name has just been read. If `stores` is false, the lines are skipped.
void ReadStatistics(Register number, bool stores);

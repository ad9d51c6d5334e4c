// The door of the text files that only projects have.
#pragma once

#include "output/runs.h"

void JoinProjectFiles();

void ExportTimeSheets(const RcVc &spec);

// Reads the section of the import if it is "timebud" or "costbud"; false for any other.
bool ReadProjectSection(std::string_view name);

// The door of the text files that only projects have.
#pragma once

#include "output/runs.h"

void JoinProjectFiles();

void ExportTimeSheets(const RcVc &spec);

// The sections "timebud" and "costbud" of the import.
bool IsProjectSection(std::string_view name);
void ReadProjectSection(std::string_view name);

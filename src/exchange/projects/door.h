// Text files with data of projects. JoinProjectFiles registers the export of time sheets with the program.
#pragma once

#include "output/runs.h"

void JoinProjectFiles();

void ExportTimeSheets(const RcVc &spec);

// When a text file is imported, these functions read its sections "timebud" and "costbud".
bool IsProjectSection(std::string_view name);
void ReadProjectSection(std::string_view name);

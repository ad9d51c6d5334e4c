// Text files about projects: app/wiring.cpp calls JoinProjectFiles, which adds their export. The import of text files
// calls the functions for their sections.
#pragma once

#include "output/runs.h"

void JoinProjectFiles();

void ExportTimeSheets(const RcVc &spec);

// The sections "timebud" and "costbud" of the import.
bool IsProjectSection(std::string_view name);
void ReadProjectSection(std::string_view name);

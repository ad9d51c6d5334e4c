// Registers the business rules, actions, windows and reports of all source folders with the program.
#pragma once

// Fills the tables in memory that list all business rules, actions, windows and reports. Call this once, before a
// database is opened.
void JoinTables();

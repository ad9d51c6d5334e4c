// Registers the business rules, actions, windows and reports of all source folders with the program.
#pragma once

// To be called once, before a database is opened.
void JoinTables();

// Adds the rules, actions, windows and reports of all folders to the common tables.
#pragma once

// To be called once, before a database is opened.
void JoinTables();

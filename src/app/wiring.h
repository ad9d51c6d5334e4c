// Joins the rooms: each hands in its own rules, actions, windows and runs.
#pragma once

// Before a database is opened.
void JoinTables();

#pragma once

// Before a database is opened.
void JoinTables();

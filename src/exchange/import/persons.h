// The register "Persons" in imported text files. It has the users of the program.
#pragma once

// Asks the user whether to import persons, as each of them gets a login. Returns false if he cancels the import.
bool AskAboutPersons();

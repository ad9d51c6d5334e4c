// The register "Persons" in imported text files. It has the users of the program.
#pragma once

// Importing a person gives somebody a login. If the file also has other data, such as items, the user may not expect
// that, so he is asked before the import. If nobody can be asked, the persons are left out, and a message names them.
// Returns false if the user cancels the import.
bool AskAboutPersons();

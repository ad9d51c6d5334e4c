// The register "Persons" in imported text files. It has the users of the program.
#pragma once

// A person that a file brings along with other data, such as items, could log in without anybody's knowledge. So the
// user is asked before importFile is imported; if nobody can be asked, the person is left out and named in a message.
// There is no question for a file of persons alone, for a backup, and in a company without persons. Returns false if
// the user cancels the import.
bool AskAboutPersons();

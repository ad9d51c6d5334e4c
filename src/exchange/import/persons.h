// Persons who come by a text file.
#pragma once

// One who stands among other data, such as items, could log in without anybody knowing of him. So whoever starts the import
// of importFile is asked; where nobody can be, that person is left out and named. A file of persons alone, a backup and a
// company that has none yet take them as they are. False: the user gives up.
bool AskAboutPersons();

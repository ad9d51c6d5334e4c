/*
 * Adds the import's runs and network requests to the program's own.
 */
#include "exchange/import/door.h"

#include "exchange/import/import.h"

void JoinImports() {
  imports.add(TextImports());
  AddRequests(ImportRequests());
}

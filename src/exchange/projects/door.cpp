/*
 * Adds the export of time sheets, as number 146, to the exports.
 */
#include "exchange/projects/door.h"

void JoinProjectFiles() {
  static const Run runs[] = {{146, ExportTimeSheets}};
  exports.add(runs);
}

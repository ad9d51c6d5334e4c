/*
 * Hands the program the runs that export data and the one that checks the database links.
 */
#include "exchange/backup/door.h"

void JoinBackups() {
  exports.add(SectionExports());
  maintenances.add(DatabaseMaintenances());
}

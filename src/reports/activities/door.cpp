#include "reports/activities/door.h"

void JoinActivityReports() {
  static const Run runs[] = {{115, ActivitiesByCustomer}, {116, ActivitiesByPerson}};
  reports.add(runs);
}

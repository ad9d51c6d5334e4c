// Declares the reports on activities, and JoinActivityReports(), which adds them to the list of reports.
#pragma once

#include "output/runs.h"

void JoinActivityReports();

void ActivitiesByCustomer(const RcVc &spec);
void ActivitiesByPerson(const RcVc &spec);

// The door of the lists of activities.
#pragma once

#include "output/runs.h"

void JoinActivityReports();

void ActivitiesByCustomer(const RcVc &spec);
void ActivitiesByPerson(const RcVc &spec);

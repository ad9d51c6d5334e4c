// Declares the reports on projects, and JoinProjectReports(), which adds them to the list of reports.
#pragma once

#include "output/runs.h"

void JoinProjectReports();

void ProjectList(const RcVc &spec);
void ProjectResults(const RcVc &spec);
void ProjectValues(const RcVc &spec);
void ProjectMargins(const RcVc &spec);
void MarginsOfOneProject(const RcVc &spec);
void ProjectPurchases(const RcVc &spec);
void TimeReport(const RcVc &spec);
void WorkPerPerson(const RcVc &spec);
void WorkToInvoice(const RcVc &spec);
void WorkToInvoiceOfOneItem(const RcVc &spec);

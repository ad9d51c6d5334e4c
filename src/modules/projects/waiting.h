// What a user has to do first, so that more can be invoiced: approve time sheets, and invoice the prepayments that are
// due by the plan. The job that invoices projects names both in its closing message. The preview of the job shows them
// below the total.
#pragma once

#include "core/namelist.h"
#include "registers/ProjectVc.h"

#include <set>
#include <string>

class WaitingForInvoices {
public:
  void add(const ProjectVc &project, const tLongDate &day); // called for each project of the job

  std::string timeSheets(const tLongDate &cutOff) const; // how many have to be approved; empty for none
  const NameList &prepayments() const { return due_; }

private:
  std::set<std::string> projects_;
  NameList due_;
};

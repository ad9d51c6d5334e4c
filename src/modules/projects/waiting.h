// What could be on the next invoices of projects and waits for somebody: time sheets that are not approved, and prepayments
// that are due by the plan. The job names them at its end, and its preview below the total.
#pragma once

#include "core/namelist.h"
#include "registers/ProjectVc.h"

#include <set>
#include <string>

class WaitingForInvoices {
public:
  void add(const ProjectVc &project, const tLongDate &day); // each that was asked for

  std::string timeSheets(const tLongDate &cutOff) const; // how many; empty for none
  const NameList &prepayments() const { return due_; }

private:
  std::set<std::string> projects_;
  NameList due_;
};

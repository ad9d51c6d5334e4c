// What keeps the job that invoices projects from invoicing more: time sheets that are not approved yet, and prepayments
// that are due but not invoiced. The message at the end of the job names them. The preview of the job shows them below
// its total.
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

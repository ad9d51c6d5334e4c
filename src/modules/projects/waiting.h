// Reasons why some work on projects is not invoiced yet, for a message to the user.
#pragma once

#include "core/namelist.h"
#include "registers/ProjectVc.h"

#include <set>
#include <string>

class WaitingForInvoices {
public:
  void add(const ProjectVc &project, const tLongDate &day); // called for each project that is to be invoiced

  std::string timeSheets(const tLongDate &cutOff) const; // how many have to be approved; empty for none
  const NameList &prepayments() const { return due_; }

private:
  std::set<std::string> projects_;
  NameList due_;
};

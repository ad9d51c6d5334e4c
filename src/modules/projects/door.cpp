#include "modules/projects/door.h"

void JoinProjects() {
  AddRules(ProjectRules());
  AddRules(TimeSheetRules());
  AddWindowRules(TimeSheetWindowRules());
  AddWindowRules(ProjectWorkWindowRules());
  AddRecordCommands(ProjectCommands());
}

/*
 * Hands contents, rules and requests of the shared windows to the lists that are searched later.
 * Rules come from functions, which are called here, while contents are ready-made values.
 */
#include "windows/door.h"

#include "windows/frame/about.h"
#include "windows/frame/modules.h"
#include "windows/frame/serverstatus.h"
#include "windows/jobs/navigators.h"
#include "windows/jobs/reports.h"
#include "windows/lists/listrows.h"

void JoinWindows() {
  for (const auto &contents : {ReportContents, AboutContents, ServerContents}) AddWindowContents(contents);
  for (const auto rules : {ReportWindowRules, NavigatorWindowRules, ModuleWindowRules, ServerWindowRules})
    AddWindowRules(rules());
  AddRequests(ListRequests());
}

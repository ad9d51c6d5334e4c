/*
 * Adds reports 115 and 116 to the list of reports, each with the function that prints it, the
 * phrases of its page head and the options it proposes.
 */
#include "reports/activities/door.h"

#include "output/phrases.h"
#include "texts/ActivityLists.h"
#include "texts/Assets.h"

using namespace phrases;

void JoinActivityReports() {
  const PageHead ofActivities = {
      InPeriod(),
      {2, Joined(" - ", {{&Asked::Opt2, texts::ActivityLists::Done}, {&Asked::Opt3, texts::ActivityLists::NotDone}})},
      Customers(&Asked::SelText1),
      Labelled(texts::ActivityLists::Classes, &Asked::SelText7),
      Labelled(texts::Assets::Person, &Asked::SelText2, " "),
      Labelled(texts::ActivityLists::Type, &Asked::SelText3, " ")};
  // Both reports propose Opt2 and Opt3 set, which the page head words as done and not done.
  static const Run runs[] = {
      {.number = 115,
       .body = ActivitiesByCustomer,
       .head = ofActivities,
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt3 = 1; }},
      {.number = 116,
       .body = ActivitiesByPerson,
       .head = ofActivities,
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt3 = 1; }},
  };
  reports.add(runs);
}

/*
 * Describes the project reports to the list of reports. Each row ties a number to the function
 * that prints the report and to the phrases of its heading, and some rows also propose options by
 * writing them into `spec`. Phrases and functions do not call each other: they agree only because
 * both read the same fields of the selections. Whoever changes the meaning of a field in a report
 * must therefore change its row here too.
 */
#include "reports/projects/door.h"

#include "output/phrases.h"
#include "texts/PostingJournal.h"
#include "texts/ProjectResults.h"
#include "texts/TimeReport.h"
#include "texts/WorkPerPerson.h"
#include "texts/WorkToInvoice.h"

using namespace phrases;

// An example of how a row and its function fit together is report 69. It proposes 1 for
// `RepVariant` and `Opt20`, so the heading says overview, `ProjectList` leaves out the details,
// and `ProjectsOf` asks for open projects.
void JoinProjectReports() {
  // This phrase and the next are shared by several rows. They name the fields that `ProjectsOf`
  // reads for the class and for open and closed projects, so they suit reports that choose their
  // projects in that way.
  const Phrase projectClass = Labelled(Selections::ProjectClass, &Asked::SelCode1);
  // The four texts are for neither option, the first, the second and both. With both chosen
  // nothing is left out, so there is no text.
  const Phrase openOrClosed =
      OfTwo(&Asked::Opt20, &Asked::Opt21,
            {Selections::NothingChosen, texts::ProjectResults::OpenProjects, texts::ProjectResults::ClosedProjects, 0});
  // The array is static, so the rows stay in place after this function has returned. Report 117
  // has no phrase for open or closed projects because `ProjectValues` leaves out closed ones
  // itself and reads neither option. Report 171 prints its project and kind of work above its
  // table.
  static const Run runs[] = {
      {.number = 68,
       .body = ProjectResults,
       .head = {Projects(&Asked::SelText1),
                {2, OneOf(&Asked::Opt6, {{0, texts::ProjectResults::Amounts}}, texts::ProjectResults::Quantities)},
                Labelled(Selections::ProjectLeader, &Asked::SelText2, " "),
                Customers(&Asked::SelText3),
                projectClass,
                openOrClosed},
       .propose = [](RcVc &spec) { spec.Opt20 = 1; }},
      {.number = 69,
       .body = ProjectList,
       .head = {Projects(&Asked::SelText1),
                {2, OneOf(&Asked::RepVariant, {{0, Selections::Detailed}}, Selections::Overview)},
                Customers(&Asked::SelText3),
                {3, OneOf(&Asked::Opt2, {{0, Selections::ByProject},
                                         {1, Selections::ByCustomer},
                                         {2, Selections::ByProjectName},
                                         {3, Selections::ByCustomerName}})},
                Labelled(Selections::ProjectLeader, &Asked::SelText2, " "),
                projectClass,
                openOrClosed},
       .propose = [](RcVc &spec) { spec.RepVariant = spec.Opt20 = 1; }},
      {.number = 70,
       .body = TimeReport,
       .head = {InPeriod(),
                {2, OneOf(&Asked::RepVariant, {{0, Selections::Detailed},
                                               {1, Selections::Overview},
                                               {2, texts::TimeReport::ByItem},
                                               {3, texts::TimeReport::ByProject}})},
                Projects(&Asked::SelText2),
                Items(&Asked::SelText3),
                Labelled(texts::WorkToInvoice::Person, &Asked::SelText1, " ")}},
      {.number = 114,
       .body = ProjectPurchases,
       .head = {InPeriod(),
                {2, Joined(" - ", {{&Asked::Opt2, texts::ProjectResults::NotInvoiced},
                                   {&Asked::Opt3, texts::ProjectResults::Invoiced}})},
                Projects(&Asked::SelText2),
                {3, Joined(" - ", {{&Asked::Opt4, texts::PostingJournal::PurchaseInvoices},
                                   {&Asked::Opt5, texts::WorkPerPerson::Expenses}})},
                Items(&Asked::SelText3),
                Suppliers(&Asked::SelText1)},
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt3 = spec.Opt4 = spec.Opt5 = 1; }},
      {.number = 117,
       .body = ProjectValues,
       .head = {Projects(&Asked::SelText1), Customers(&Asked::SelText3), projectClass},
       .propose = [](RcVc &spec) { spec.Opt1 = spec.Opt2 = 1; }},
      {.number = 132, .body = WorkToInvoiceOfOneItem, .head = ToldBelow()},
      {.number = 171, .body = MarginsOfOneProject, .head = ToldBelow(), .propose = [](RcVc &spec) { spec.Opt1 = 1; }},
      {.number = 172,
       .body = ProjectMargins,
       .head = {Projects(&Asked::SelText1),
                {2, OneOf(&Asked::Opt11, {{0, Selections::Detailed}}, Selections::Overview)},
                Customers(&Asked::SelText3),
                Labelled(Selections::ProjectLeader, &Asked::SelText2, " "),
                projectClass,
                openOrClosed},
       .propose = [](RcVc &spec) { spec.Opt20 = 1; }},
      {.number = 174,
       .body = WorkPerPerson,
       .head = {InPeriod(), Labelled(texts::WorkToInvoice::Person, &Asked::SelText1, " "), Projects(&Asked::SelText2)},
       .columns = InSmallPrint},
      {.number = 175,
       .body = WorkToInvoice,
       .head = {Projects(&Asked::SelText1),
                {2, OneOf(&Asked::Opt9, {{0, Selections::ByProject},
                                         {1, Selections::ByProjectLeader},
                                         {2, Selections::ByCustomer},
                                         {3, Selections::ByCustomerName}})},
                Labelled(Selections::ProjectLeader, &Asked::SelText2, " "),
                Customers(&Asked::SelText3),
                projectClass,
                When(&Asked::Opt2, texts::WorkToInvoice::OnlyProjectsToInvoice)},
       .propose =
           [](RcVc &spec) {
             // `Opt2` also puts the words for projects to invoice into the heading, through the
             // `When` phrase above.
             spec.Opt2 = spec.Opt4 = spec.Opt7 = 1;
             // The date has to be taken in this function, when the proposal is made. The array is
             // built only once, so a date stored in the row would stay at the day of the first
             // call.
             spec.SelDate1 = Today();
           }},
  };
  reports.add(runs);
}

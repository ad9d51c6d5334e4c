// Reports 115 and 116: the activities of the period, by customer and by person.
#include "reports/activities/activities.h"

#include "output/codelists.h"
#include "registers/ActivityVc.h"
#include "registers/CustVc.h"
#include "registers/UserVc.h"
#include "reports/activities/door.h"
#include "reports/asked.h"
#include "reports/table.h"
#include "texts/ActivitiesByCustomer.h"
#include "texts/ActivitiesByPerson.h"
#include "texts/ActivityLists.h"

#include <deque>

namespace {

// A list of the activities of one customer or one person. For a customer each line names the person, for a person the
// customer. A double click on that name opens the list of that person or customer.
class ActivityList {
public:
  enum Of { customer, person };
  ActivityList(Report &report, Of of, bool withTexts)
      : report_(report), of_(of), withTexts_(withTexts), table_(report, columns(of)) {}

  void headings() { table_.headings(); }
  void print(const ActivityVc &activity) {
    const auto other = of_ == customer ? Table::Cell(activity.EMCode, {Link::userActivities})
                                       : Table::Cell(activity.CustCode, {Link::customerActivities});
    table_.line({activity.TransDate, activity.ActType, other, activity.CustContact, activity.Comment});
    if (!withTexts_) return;
    for (const ActivityVc::Row &row : RowsOf(activity))
      report_.line().at(130, row.TextType).between(190, 480, row.Spec);
    report_.line(10);
  }
  void end() {
    table_.total();
    report_.endsHere();
    report_.line();
  }

private:
  static std::vector<col::Column> columns(Of of) {
    using namespace texts::ActivityLists;
    const int other = of == customer ? texts::ActivitiesByCustomer::Person : texts::ActivitiesByPerson::Customer;
    return {col::Text(Date, 0), col::Text(Type, 70), col::Text(other, 130), col::Name(Contact, 190, 285),
            col::Name(Comment, 290, 480)};
  }

  Report &report_;
  const Of of_;
  const bool withTexts_;
  Table table_;
};

bool IsListed(const ActivityVc &activity, const RcVc &spec) {
  const std::string_view customers = spec.SelText1, persons = spec.SelText2, type = spec.SelText3;
  const std::string_view classes = spec.SelText7;
  return (activity.Done ? spec.Opt2 : spec.Opt3) && IsInPeriod(activity.TransDate, spec) &&
         IsInRange(activity.CustCode, customers) && IsInRange(activity.EMCode, persons) &&
         IsAsked(activity.ActType, type) &&
         (classes.empty() || CodeListContainsAll(ParseCodeList(classes), Find<CustVc>(activity.CustCode)->Classes));
}

// `walk` must have the activities sorted by customer or by person.
template <class Walker> void PrintActivities(const RcVc &spec, int title, ActivityList::Of of, Walker walk) {
  Report report(title);
  ActivityList list(report, of, spec.RepVariant == 1);
  std::optional<std::string> current;
  for (auto &activity : std::move(walk).breakable()) {
    if (!IsListed(*activity, spec)) continue;
    const bool ofCustomer = of == ActivityList::customer;
    if (const std::string code = ofCustomer ? activity->CustCode.str() : activity->EMCode.str(); code != current) {
      if (current) list.end();
      current = code;
      report.keepTogether(8);
      const std::string name = ofCustomer ? activity->CustName.str() : Find<UserVc>(code)->UserName.str();
      report.line(20).at(0, code).between(70, 480, name);
      report.goesOn(code + "  " + name);
      list.headings();
    }
    list.print(*activity);
  }
  list.end();
}

} // namespace

void ActivitiesByCustomer(const RcVc &spec) {
  PrintActivities(spec, texts::ActivitiesByCustomer::Title, ActivityList::customer,
                  Walk(ActivityVc::By::CUCode).within(SplitRange(spec.SelText1)));
}

// The records are sorted by the key `Person`: for each person, the open activities come before those that are done.
void ActivitiesByPerson(const RcVc &spec) {
  PrintActivities(spec, texts::ActivitiesByPerson::Title, ActivityList::person,
                  Walk(ActivityVc::By::Person).within(SplitRange(spec.SelText2)));
}

void PrintLatestActivities(Report &report, std::string_view customer, int count, bool withOpen) {
  std::deque<Recid> latest;
  for (auto &activity : Walk<ActivityVc>(customer).to(Today()).breakable()) {
    if (activity->Done || withOpen) latest.push_front(activity.id);
    if (std::ssize(latest) > std::max(count, 0)) latest.pop_back();
  }
  if (latest.empty()) return;
  ActivityList list(report, ActivityList::customer, true);
  list.headings();
  for (const Recid id : latest)
    if (Record<ActivityVc> activity; ReadRecordById(ActivityVc::number, id, activity.buffer())) list.print(*activity);
  list.end();
}

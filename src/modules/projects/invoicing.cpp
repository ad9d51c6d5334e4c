// The job that invoices projects, customer by customer. It makes drafts, which the user checks and approves.
#include "database/records/ranges.h"
#include "messages/Jobs.h"
#include "messages/Projects.h"
#include "modules/projects/door.h"
#include "modules/projects/listedprices.h"
#include "modules/projects/projectinvoice.h"
#include "modules/projects/waiting.h"
#include "output/closingmessage.h"
#include "output/documentcount.h"

namespace {

class Invoicing {
public:
  explicit Invoicing(const RcVc &spec)
      : customers_(spec.SelText1), project_(spec.SelText2), class_(spec.SelCode1), heading_(spec.SelText3),
        cutOff_(spec.SelDate1), date_(spec.SelDate2.empty() ? Today() : spec.SelDate2), oneForCustomer_(spec.Opt2) {}

  void run() {
    invoiceAll();
    ClosingMessage message;
    message.add(msg::NotInvoicedYet, edited_);
    message.add(msg::HoursWithoutPrice, unpriced_);
    message.add(msg::TimeSheetsWait, waiting_.timeSheets(cutOff_));
    message.add(msg::PrepaymentsDue, waiting_.prepayments());
    message.tell();
  }

private:
  void invoiceAll() {
    for (auto &project : Walk(ProjectVc::By::CustCode).within(SplitRange(customers_)).breakable())
      if (isAsked(*project) && !invoice(*project)) return;
    finish();
  }

  bool isAsked(const ProjectVc &project) const {
    const auto is = [](std::string_view code, std::string_view asked) { return IsInRange(code, {asked, asked}); };
    return IsInvoicedToday(project) && is(project.Code, project_) && is(project.PRClass, class_);
  }

  // Invoices a project, with a second invoice if one has no room for everything. Returns false, which ends the job, if
  // an invoice could not be stored.
  bool invoice(const ProjectVc &project) {
    waiting_.add(project, date_);
    JoinEarlierInvoices(project, cutOff_);
    TakeListedPrices(project, cutOff_, date_);
    if (hasUnpricedHours(project)) unpriced_.add(project.Code);
    bool isEdited = false;
    const std::vector<Due> all = DueOf(project, cutOff_, date_, &isEdited);
    if (isEdited) edited_.add(project.Code);
    if (!HasSomethingToInvoice(all)) return true;
    if (!begin(project, oneForCustomer_)) return false;
    for (const Due &due : all) {
      if (!inHand_->hasRoom() && !begin(project, false)) return false;
      inHand_->add(project, due);
    }
    return true;
  }

  bool hasUnpricedHours(const ProjectVc &project) const {
    const auto budget = Find<ProjBudgetVc>(project.Code);
    for (auto &work : Walk(ProjTransVc::By::InvKey, NotInvoiced, project.Code))
      if (IsDue(*work, *budget, cutOff_) && LacksPrice(*work, *budget)) return true;
    return false;
  }

  bool begin(const ProjectVc &project, bool mayShare) {
    if (!(mayShare && inHand_ && inHand_->isSharedWith(project) && inHand_->hasRoom())) {
      if (!finish()) return false;
      inHand_.emplace(project, date_);
    }
    inHand_->addHead(project, heading_);
    return true;
  }

  bool finish() {
    if (!inHand_) return true;
    inHand_->deductPrepayments();
    return inHand_->store();
  }

  const str255 customers_, project_, class_, heading_;
  const tLongDate cutOff_, date_;
  const bool oneForCustomer_;
  std::optional<ProjectInvoice> inHand_;
  NameList edited_, unpriced_; // projects with work that was left out: a user is editing it, or it has no price
  WaitingForInvoices waiting_;
};

} // namespace

void InvoiceProjects(const RcVc &spec) { Invoicing(spec).run(); }

std::span<const Run> ProjectMaintenances() {
  static const Run runs[] = {{.number = 9, .body = Counting(msg::DocumentsMade, InvoiceProjects)}};
  return runs;
}

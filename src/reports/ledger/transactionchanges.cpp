// Report 24: when the transactions of the period were entered, changed and referred to.
#include "ledger/books/references.h"
#include "output/report.h"
#include "reports/ledger/door.h"
#include "texts/TransactionChanges.h"

void TransactionChanges(const RcVc &spec) {
  using namespace texts::TransactionChanges;
  const tLongDate &since = spec.SelDate3;

  Report report(Title);
  report.line(20).label(0, TransNo).label(90, TransDate).label(170, Event).label(350, EventDate);
  for (auto &transaction : Walk(TransactionVc::By::TransDate).within(spec.sStartDate, spec.sEndDate).breakable()) {
    const auto print = [&](int event, const tLongDate &day, std::string_view other = {}) {
      if (day < since) return;
      auto line = report.line();
      line.at(0, TransactionNumberText(*transaction), {Link::transaction}).at(90, transaction->TransDate);
      line.label(170, event).at(260, other, {Link::transaction}).at(350, day);
    };
    print(Registered, transaction->RegDate);
    for (const auto &row : transaction.rows()) {
      if (row.RowKind == 2) print(Changed, RowAs<TransactionVc::ChangeRow>(row).FirstDate);
      if (row.RowKind == 3)
        print(ReferredToBy, RowAs<TransactionVc::ReferredByRow>(row).RefDate, RowReferenceText(row));
    }
  }
}

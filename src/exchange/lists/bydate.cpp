// Export 162: the documents of a period, in a text file that another company can import.
#include "database/records/records.h"
#include "exchange/backup/sections.h"
#include "exchange/lists/door.h"
#include "exchange/text/fieldlines.h"
#include "exchange/text/form.h"
#include "ledger/books/references.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/PurchInvVc.h"
#include "registers/QTVc.h"
#include "registers/ReceiptVc.h"
#include "registers/ShipVc.h"
#include "registers/SimulationVc.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"
#include "registers/SuppPayVc.h"
#include "registers/TimeSheetVc.h"

// A payment is approved first (`ApprovedFlag`), and posted (`OKFlag`) when the bank has paid it.
static bool IsApproved(const auto &document) {
  if constexpr (requires { document.ApprovedFlag; })
    return document.ApprovedFlag;
  else
    return document.OKFlag;
}

template <class T, class... Fields> static void WriteSection(const Key<T, Fields...> &byDate, const RcVc &spec) {
  const bool approved = spec.OKmode, notApproved = spec.Opt31;
  const TextForm form(T::number);
  bool any = false;
  for (auto &record : Walk(byDate).within(spec.sStartDate, spec.sEndDate).breakable()) {
    if constexpr (requires { record->OKFlag; })
      if (!(IsApproved(*record) ? approved : notApproved)) continue;
    if (!std::exchange(any, true)) WriteSectionName(SectionName(T::number));
    form.write(record.buffer());
    RepLineFeedOne();
    ShowExported(GetRecordKeyText(T::number, record.buffer()));
  }
  if (any) RepLineFeedOne();
}

void ExportRecordsByDate(const RcVc &spec) {
  const SectionFile file;
  if (spec.Opt3) WriteSection(GoodsInVc::By::TransDate, spec);
  if (spec.Opt4) WriteSection(InvoiceVc::By::TransDate, spec);
  if (spec.Opt8) WriteSection(PurchInvVc::By::TransDate, spec);
  if (spec.Opt5) WriteSection(SuppPayVc::By::TransDate, spec);
  if (spec.Opt9) WriteSection(POVc::By::TransDate, spec);
  if (spec.Opt10) WriteSection(QTVc::By::QTDate, spec);
  if (spec.Opt11) WriteSection(ReceiptVc::By::TransDate, spec);
  if (spec.Opt13) WriteSection(OrderVc::By::OrdDate, spec);
  if (spec.Opt14) WriteSection(ShipVc::By::ShipDate, spec);
  if (spec.Opt15) WriteSection(SimulationVc::By::TransDate, spec);
  if (spec.Opt16) WriteSection(StockMovVc::By::TransDate, spec);
  if (spec.Opt17) WriteSection(TransactionVc::By::TransDate, spec);
  if (spec.Opt18) WriteSection(TimeSheetVc::By::RegDate, spec);
  if (spec.Opt19) WriteSection(StockOutVc::By::TransDate, spec);
  if (spec.Opt20) WriteSection(CashInVc::By::TransDate, spec);
  if (spec.Opt21) WriteSection(CashOutVc::By::TransDate, spec);
}

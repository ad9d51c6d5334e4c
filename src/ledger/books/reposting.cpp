// The maintenance that gives approved documents the ledger transactions that they lack: because posting was switched on
// later, or because the transactions were deleted or did not come with an import.
//
// Documents that came in as opening items lack them, too, and must: their amounts are in the opening balances. Nothing tells
// them from the others, so the user is asked.
#include "core/namelist.h"
#include "core/userbreak.h"
#include "ledger/books/posting.h"
#include "ledger/door.h"
#include "ledger/records/documentkinds.h"
#include "messages/Moving.h"
#include "output/questions.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/ExpenseVc.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/PersPayVc.h"
#include "registers/PurchInvVc.h"
#include "registers/ReceiptVc.h"
#include "registers/ShipVc.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"
#include "registers/SuppPayVc.h"

namespace {

template <class T> bool LacksPosting(const Record<T> &document, std::int16_t source) {
  return document->OKFlag && IsPosted(source, GetRecordDate(T::number, document.buffer())) &&
         !Exists<TransactionVc>(source, document->SerNr);
}

// Its check sees it being approved, and so makes the posting. The document itself is not stored. False: it was refused,
// and the user has been told why.
template <class T> bool PostAgain(Record<T> &document, std::int16_t source) {
  Record<T> unapproved = document;
  unapproved->OKFlag = 0;
  const DbUpdate together;
  if (ValidateRecord(T::number, document.buffer(), unapproved.buffer(), Occasion::postedAgain)) return false;
  StoreKeptPosting(source, document->SerNr);
  return true;
}

template <class T, std::int16_t source> void PostRangeAgain(const RcVc &spec) {
  if (spec.Opt1 != T::number) return;
  const auto asked = [&] { return Walk<T>().within(ParseIntRange(spec.SelText1)).breakable(); };
  NameList lacking;
  for (auto &document : asked())
    if (LacksPosting(document, source)) lacking.add(document->SerNr);
  if (lacking.empty() || userBreak || !UserAgrees(msg::MayCountTwice, lacking.text())) return;
  for (auto &document : asked())
    if (LacksPosting(document, source) && !PostAgain(document, source)) {
      runFailed = true;
      return;
    }
}

void PostDocumentsAgain(RcVc &spec) {
  using namespace SourceType;
  PostRangeAgain<InvoiceVc, invoice>(spec);
  PostRangeAgain<ReceiptVc, receipt>(spec);
  PostRangeAgain<PurchInvVc, purchaseInvoice>(spec);
  PostRangeAgain<SuppPayVc, supplierPayment>(spec);
  PostRangeAgain<GoodsInVc, goodsReceipt>(spec);
  PostRangeAgain<ShipVc, shipment>(spec);
  PostRangeAgain<ExpenseVc, expense>(spec);
  PostRangeAgain<PersPayVc, personPayment>(spec);
  PostRangeAgain<StockMovVc, stockMovement>(spec);
  PostRangeAgain<CashInVc, cashIn>(spec);
  PostRangeAgain<CashOutVc, cashOut>(spec);
  PostRangeAgain<StockOutVc, stockIssue>(spec);
}

} // namespace

std::span<const Run> PostingMaintenances() {
  static const Run runs[] = {{10, PostDocumentsAgain}};
  return runs;
}

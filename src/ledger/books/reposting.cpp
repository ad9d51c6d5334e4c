// The maintenance that gives approved documents the ledger transactions that they lack: because posting was switched on
// later, or because the transactions were deleted or did not come with an import.
//
// Documents that were imported as opening items have no transactions either, and must not get any: their amounts are in
// the opening balances. The program cannot tell them from the others, so it asks the user.
#include "core/userbreak.h"
#include "database/records/messagesto.h"
#include "definitions/language.h"
#include "ledger/books/inbooks.h"
#include "ledger/door.h"
#include "ledger/records/documentkinds.h"
#include "messages/Jobs.h"
#include "messages/Moving.h"
#include "output/closingmessage.h"
#include "output/documentcount.h"
#include "output/questions.h"
#include "output/selections.h"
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

// The documents that could not be posted, and the reason for the first of them. One message names them all, so that the
// user does not have to close a message box for each.
class LeftOut {
public:
  void add(std::int32_t number, const std::string &why) {
    if (numbers_.empty()) why_ = why;
    numbers_.add(number);
  }
  void tell() const {
    if (numbers_.empty()) return;
    ClosingMessage message;
    message.add(msg::NotPosted, numbers_);
    message.add(". " + why_);
    message.tellAsFailure();
  }

private:
  NameList numbers_;
  std::string why_;
};

// Checks the document as if it were being approved, which prepares its posting. Then only the posting is stored, not
// the document. Returns false if the check refuses the document.
template <class T> bool PostAgain(Record<T> &document, std::int16_t source) {
  Record<T> unapproved = document;
  unapproved->OKFlag = 0;
  const DbUpdate together;
  if (ValidateRecord(T::number, document.buffer(), unapproved.buffer(), Occasion::postedAgain)) return false;
  StorePreparedPosting(source, document->SerNr);
  return true;
}

// Whether the document should have a transaction, but has none. When old years are deleted, some documents stay without
// their transactions, such as open invoices. They lack nothing: their amounts are in the opening balances.
template <class T> bool LacksPosting(const T &document, std::int16_t source) {
  return document.OKFlag && IsPosted(source, GetRecordDate(T::number, &document)) && !IsInBooks(document, source);
}

template <class T, std::int16_t source> void PostRangeAgain(const RcVc &spec) {
  if (spec.Opt1 != T::number) return;
  const auto asked = [&] { return Walk<T>().within(ParseIntRange(spec.SelText1)).breakable(); };
  NameList lacking;
  for (auto &document : asked())
    if (LacksPosting(*document, source)) lacking.add(document->SerNr);
  if (lacking.empty() || userBreak || !UserAgrees(msg::MayCountTwice, lacking.text())) return;
  LeftOut leftOut;
  for (auto &document : asked()) {
    if (!LacksPosting(*document, source)) continue;
    std::string why;
    const MessagesTo reason([&](int message, std::string_view text) {
      why = (message ? GetLangText(message).str() : "") + std::string(text);
    });
    PostAgain(document, source) ? CountDocuments() : leftOut.add(document->SerNr, why);
  }
  leftOut.tell();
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
  static const Run runs[] = {
      {.number = 10, .body = Counting(msg::DocumentsPosted, PostDocumentsAgain), .check = HasNumbers<&RcVc::SelText1>}};
  return runs;
}

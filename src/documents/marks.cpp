/*
 * Connects the printing of a document to a later change of its stored record. MarkWhenPrinted
 * gives the batch a callback, which performs a MarkPrinted request with a mark and a serial
 * number. The mark is an index into the table of marks, where the request finds the rights to
 * check and the function that changes the record.
 */
#include "documents/marks.h"

#include "database/network/needs.h"
#include "database/records/records.h"
#include "lists/documents.h"
#include "modules/sales/invoices.h"
#include "output/documents.h"
#include "output/needs.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/ShipVc.h"
#include "registers/SuppPayVc.h"

namespace {

// Stores nothing if the record is missing or its flag is already 1, so printing again causes no
// second write.
template <class T, auto Flag> void SetFlag(std::int32_t serial) {
  auto record = Find<T>(serial);
  if (record && std::exchange((*record).*Flag, 1) != 1) StoreRecord(record);
}

// WasApproved is the state that was printed. For a picking list it is false: if OKFlag has been
// set since, PrintFlag stays as it is.
template <class T, auto Flag, auto Approved, bool WasApproved> void SetFlagIfStill(std::int32_t serial) {
  if (bool((*Find<T>(serial)).*Approved) == WasApproved) SetFlag<T, Flag>(serial);
}

// An invoice whose LastRemDate lies after today is not counted.
void RaiseReminderLevel(std::int32_t serial) {
  if (Find<InvoiceVc>(serial)->LastRemDate <= Today()) CountReminder(serial);
}

// One entry for each PrintMark, in the same order.
constexpr struct {
  int document;
  Register marked;
  void (*set)(std::int32_t serial);
} marks[] = {
    {DocType::invoice, InvoiceVc::number, SetFlagIfStill<InvoiceVc, &InvoiceVc::PrintFlag, &InvoiceVc::OKFlag, true>},
    {DocType::invoice, InvoiceVc::number, SetFlagIfStill<InvoiceVc, &InvoiceVc::PrintFlag, &InvoiceVc::OKFlag, false>},
    {DocType::deliveryNote, ShipVc::number, SetFlagIfStill<ShipVc, &ShipVc::PrintFlag, &ShipVc::OKFlag, true>},
    {DocType::pickingList, ShipVc::number, SetFlagIfStill<ShipVc, &ShipVc::PrintFlag, &ShipVc::OKFlag, false>},
    {DocType::order, OrderVc::number, SetFlag<OrderVc, &OrderVc::PrintFlag>},
    {DocType::purchaseOrder, POVc::number, SetFlag<POVc, &POVc::PrintFlag>},
    {DocType::supplierPayment, SuppPayVc::number,
     SetFlagIfStill<SuppPayVc, &SuppPayVc::SentFlag, &SuppPayVc::ApprovedFlag, true>},
    {DocType::reminder, InvoiceVc::number, RaiseReminderLevel},
    {DocType::customerStatement, InvoiceVc::number, RaiseReminderLevel},
};

struct MarkPrinted {
  static constexpr auto code = RequestCode::markPrinted;
  std::int16_t mark;
  std::int32_t serial;

  // The range check must stay, as allowed() and serve() use the mark as an index without checking
  // it again.
  void body(auto &wire) {
    wire(mark, serial);
    wire.require(mark >= 0 && mark < std::ssize(marks));
  }
  bool allowed() { return MayRunDocument(marks[mark].document) || MayChangeRegister(marks[mark].marked); }
  void serve() { marks[mark].set(serial); }
};

} // namespace

void MarkWhenPrinted(PrintMark mark, std::int32_t serial) {
  // Captures by value, as the callback can run after this function has returned.
  DocumentBatch::WhenPrinted([=] { Performed(MarkPrinted{static_cast<std::int16_t>(mark), serial}); });
}

std::span<const Request> MarkRequests() {
  static constexpr Request requests[] = {RequestOf<MarkPrinted>};
  return requests;
}

/*
 * Prints a single record as a document, in one of two ways. PrintDocument first looks in a fixed
 * table for a function that turns the record into document values, which then go to the form job.
 * If there is none, it tries the listings that AddListings has registered, and these print the
 * record as a report. Both searches need the document type and the register to match.
 */
#include "documents/print.h"

#include "core/userbreak.h"
#include "database/network/readahead.h"
#include "documents/forms/job.h"
#include "documents/values/documents.h"
#include "documents/values/lookups.h"
#include "lists/documents.h"
#include "output/runs.h"
#include "output/writer.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/ContractVc.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OpenInvVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/PersPayVc.h"
#include "registers/ProdVc.h"
#include "registers/ProjectVc.h"
#include "registers/QTVc.h"
#include "registers/ShipVc.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"
#include "registers/TimeSheetVc.h"
#include "registers/WorkOrderVc.h"
#include "windows/needs.h"

#include <utility>

namespace {

// Documents that are made from one record. Customer statements and sheets of labels are not among them, as they show
// several records.
struct RecordDocument {
  // For makers that serve several types and so receive the type. The wrapper hides T behind a void
  // pointer; the cast back is valid only if the caller's record belongs to the register T::number.
  template <class T>
  RecordDocument(std::vector<int> types, DocPointer (*make)(int, const T &))
      : types(std::move(types)), record(T::number),
        make([make](int type, const void *record) { return make(type, *static_cast<const T *>(record)); }) {}
  template <class T>
  RecordDocument(int type, DocPointer (*make)(const T &))
      : types{type}, record(T::number),
        make([make](int, const void *record) { return make(*static_cast<const T *>(record)); }) {}

  std::vector<int> types;
  Register record;
  std::function<DocPointer(int type, const void *record)> make;
};

const RecordDocument *FindRecordDocument(int type, Register record) {
  using namespace DocType;
  // Built on the first call and kept, so pointers to its entries stay valid. The plus before a
  // lambda turns it into a function pointer, from which the constructor can deduce T.
  static const RecordDocument documents[] = {
      {{invoice, invoiceCopy, invoiceCopy2, invoiceCopy3}, InvoiceDocument},
      {{deliveryNote, pickingList, deliveryCopy, deliveryLabel}, DeliveryDocument},
      {{order, orderCopy}, OrderDocument},
      {std::vector<int>{customer}, CustomerLabel},
      {reminder, +[](const OpenInvVc &open) { return ReminderDocument(open, false); }},
      {quotation, QuotationDocument},
      {workOrder, WorkOrderDocument},
      {contract, ContractDocument},
      {purchaseOrder, PurchaseOrderDocument},
      {goodsReceipt, GoodsReceiptDocument},
      {stockMovement, StockMovementDocument},
      {stockIssue, StockIssueDocument},
      {production, ProductionDocument},
      {project,
       +[](const ProjectVc &record) { return ProjectDocument(record, TimeOfProjects(currentRun, record.Code)); }},
      {timeSheet, TimeSheetDocument},
      {cashIn, CashInDocument},
      {cashOut, CashOutDocument},
      {personPayment, PersonPaymentDocument},
  };
  for (const RecordDocument &document : documents)
    if (document.record == record && std::ranges::count(document.types, type)) return &document;
  return nullptr;
}

std::map<int, Listing> listings;

// Runs the report with settings of its own in currentRun, and puts the caller's settings back
// afterwards. Returns false if the user has stopped the printing.
bool PrintRecordAsListing(const Listing &listing, const void *record) {
  const RcVc before =
      std::exchange(currentRun, {.Media = Medium::printer, .rn = static_cast<std::int16_t>(listing.report)});
  RepPageSetup(listing.report);
  listing.print(record);
  formats.grouping = false;
  currentRun = before;
  return !userBreak;
}

} // namespace

// A later listing with the same report number replaces the earlier one.
void AddListings(std::span<const Listing> more) {
  for (const Listing &listing : more) listings.insert_or_assign(listing.report, listing);
}

// The record must be of the type that belongs to the register, as it is cast without a check.
bool PrintDocument(int document, Register number, void *record) {
  const ReadAhead ahead;
  // The table goes first, so a listing with the same type and register would not be reached. The
  // document made here lives until the job returns.
  if (const RecordDocument *found = FindRecordDocument(document, number))
    return DocPrintJob(*found->make(document, record));
  if (const auto found = listings.find(document); found != listings.end() && found->second.record == number)
    return PrintRecordAsListing(found->second, record);
  // Nothing matched. A customer statement (-44), for example, is not in the table, so it ends here
  // unless a listing has that number and register.
  return false;
}

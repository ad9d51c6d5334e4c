// A click on a link in a report opens the record that the link names, or a report with more details.
#include "classes/ledger.h"
#include "classes/orders.h"
#include "classes/payroll.h"
#include "classes/projects.h"
#include "classes/purchase.h"
#include "classes/reports.h"
#include "classes/sales.h"
#include "database/records/records.h"
#include "output/report.h"
#include "registers/InvoiceVc.h"
#include "registers/ProjTransVc.h"
#include "registers/ProjectVc.h"
#include "registers/PurchInvVc.h"
#include "registers/ReceiptVc.h"
#include "registers/SimulationVc.h"
#include "registers/SuppPayVc.h"
#include "texts/Sources.h"
#include "windows/frame/commands.h"
#include "windows/jobs/jobs.h"
#include "windows/jobs/specifications.h"
#include "windows/needs.h"
#include "windows/records/records.h"

namespace {

// Numbers of the reports that a click on a link can start.
constexpr std::int16_t generalLedger = 6, customerActivities = 115, userActivities = 116, workToInvoice = 132,
                       projectMargins = 171;

// Takes `spec` by value, so number and medium can be set here without changing the caller's copy.
// The result goes to a window whatever medium the clicked report had.
void RunMore(RcVc spec, std::int16_t report) {
  spec.rn = report;
  spec.Media = Medium::window;
  spec.SelItem = -1;
  StartReport(spec);
}

// Account, period and Opt82 are set after InitReportSpec, so that its preparation of the copy
// cannot replace them.
void RunGeneralLedger(const RcVc &shown, std::string_view account) {
  RcVc spec = shown;
  InitReportSpec(spec, RepGeneralLedgerClass);
  spec.SelText5 = account;
  spec.Opt82 = shown.Opt82;
  spec.sStartDate = shown.sStartDate;
  spec.sEndDate = shown.sEndDate;
  RunMore(spec, generalLedger);
}

// Starts the report on a person's activities (userActivities). If the user clicked in the report customerActivities, it
// covers the same period, otherwise all periods.
void RunUserActivities(const RcVc &shown, std::string_view person) {
  RcVc spec = shown;
  // From customerActivities the whole specification is kept, period included. From other reports
  // it is prepared anew, and only SelText1 is carried over.
  if (shown.rn != customerActivities) {
    InitReportSpec(spec, RepActPersonClass);
    spec.Period2Str.clear();
    spec.sStartDate = spec.sEndDate = {};
    spec.SelText1 = shown.SelText1;
  }
  spec.SelText2 = person;
  RunMore(spec, userActivities);
}

// Brings the window forward that already shows this record, so that a second click on the same
// link opens no second window.
void Open(int windowClass, Recid record) {
  // An id below 1 names no record, so the click has no effect.
  if (record < 1) return;
  for (Window window = 1; window <= LastWindow; window++)
    if (WindowClassOf(window) == windowClass && StoredRecordId(window) == record) return BringWindowForward(window);
  OpenWindowOfClass(windowClass, {.record = record, .another = true});
}

// Opens the document that `text` names by its kind and number, such as INV:10001.
void OpenDocument(std::string_view text) {
  // INV:10001 gives the name INV and the number 10001. The name is compared with texts of the
  // program's language, and one that matches none of the five kinds opens nothing.
  const auto [name, digits] = SplitRange(text);
  const std::int32_t number = TextToInt(digits);
  const auto is = [&](int source) { return PStrCompare(GetLangText(source), name) == 0; };
  if (is(texts::Sources::Invoice))
    Open(InvoiceClass, Find<InvoiceVc>(number).id);
  else if (is(texts::Sources::PurchaseInvoice))
    Open(PurchInvoiceClass, Find<PurchInvVc>(number).id);
  else if (is(texts::Sources::Simulation))
    Open(SimulationClass, Find<SimulationVc>(number).id);
  else if (is(texts::Sources::Receipt))
    Open(ReceiptClass, Find<ReceiptVc>(number).id);
  else if (is(texts::Sources::SupplierPayment))
    Open(SuppPaymentClass, Find<SuppPayVc>(number).id);
}

// Searches the window definitions from class 1 upwards and takes the first record window for this
// register. 0 means that there is none.
int WindowOfRecords(Register number) {
  for (int windowClass = 1; windowClass < Language::windowClasses; windowClass++)
    if (const WindowDesc &window = GetWindowDef(windowClass); window.type == wtRecord && window.record == number)
      return windowClass;
  return 0;
}

// Opens the record whose main key begins with the number or code in `text`.
void OpenNamed(Register number, std::string_view text) {
  const KeyDesc *key = DescribeRecord(number).mainKey();
  const RecordBuffer record(number);
  const KeySegment &code = key->segments[0];
  // Writes the text into an otherwise unfilled record, at the place and in the type of the key's
  // first segment. The record then serves as the search key.
  Str2Field(static_cast<std::byte *>(record.get()) + code.offset, code.type, code.length, text);
  Found found;
  if (FindRecord(number, record.get(), 1, true, &found)) Open(WindowOfRecords(number), found.id);
}

// The link carries the id of a project transaction, whose values become the selections of the new
// report. If it can no longer be read, no report starts.
void RunWorkToInvoice(RcVc spec, Recid record) {
  Record<ProjTransVc> work;
  if (!ReadRecordById(ProjTransVc::number, record, work.buffer())) return;
  spec.SelText1 = work->PRCode;
  spec.SelText2 = work->ArtCode;
  spec.Opt1 = work->PriceKind;
  RunMore(spec, workToInvoice);
}

void RunProjectMargins(RcVc spec, int part, Recid record) {
  Record<ProjectVc> project;
  if (!ReadRecordById(ProjectVc::number, record, project.buffer())) return;
  spec.SelText1 = project->Code;
  // Opt1 counts the parts from 1: projectTime gives 1, and the other kinds their distance from it
  // plus 1. So the order of these values in Link decides which part the report shows.
  spec.Opt1 = static_cast<std::int16_t>(part - Link::projectTime + 1);
  if (part == Link::projectOrders) spec.SelText2 = project->CustCode;
  RunMore(spec, projectMargins);
}

} // namespace

// Works on a copy of the specification behind the clicked report: a follow-up report can take over
// its settings, and the report on the screen keeps its own. Depending on the kind, `text` or
// `record` names the target. A kind without a case does nothing.
void ReportDrillDown(int window, int linkKind, std::string_view text, std::int32_t record) {
  RcVc spec = Shown<RcVc>(window);
  // These kinds are looked up by their text, so an empty one leads nowhere.
  if (text.empty() && linkKind <= Link::userActivities) return;
  // Kinds from ofRegister upwards contain the register's number: ofRegister + 12 opens a record of
  // register 12.
  if (linkKind >= Link::ofRegister) return OpenNamed(linkKind - Link::ofRegister, text);
  switch (linkKind) {
  case Link::generalLedger: return RunGeneralLedger(spec, text);
  case Link::transaction: return Open(TransactionClass, FindTransaction(text));
  case Link::customerActivities: spec.SelText1 = text; return RunMore(spec, customerActivities);
  case Link::userActivities: return RunUserActivities(spec, text);
  case Link::document: return OpenDocument(text);
  case Link::projectTransaction: return Open(ProjTransClass, record);
  case Link::projectBudget: return Open(ProjBudgetClass, record);
  case Link::workToInvoice: return RunWorkToInvoice(spec, record);
  case Link::order: return Open(OrderClass, record);
  case Link::projectTime:
  case Link::projectPurchases:
  case Link::projectOtherWork:
  case Link::projectOrders: return RunProjectMargins(spec, linkKind, record);
  case Link::project: return Open(ProjectClass, record);
  case Link::purchaseInvoice: return Open(PurchInvoiceClass, record);
  case Link::expense: return Open(ExpenseClass, record);
  }
}

/*
 * Carries out the menu commands that work on records. One table maps a window class and an item
 * number to a small value, and the type of that value decides which overload of Do runs.
 * RunRecordCommand finds the row, asks whether a job may start and then dispatches;
 * HasRecordCommand answers from the same table. Most overloads take their records from
 * ChosenRecords or straight from the window's buffer, hand the work to the functions in
 * windows/needs.h or start a report, and then bring the window up to date.
 */
#include "windows/recordcommands.h"

#include "core/services.h"
#include "database/records/records.h"
#include "messages.h"
#include "registers/ActivityVc.h"
#include "registers/BankLineVc.h"
#include "registers/BankTransVc.h"
#include "registers/ContractVc.h"
#include "registers/InvoiceVc.h"
#include "registers/PersonVc.h"
#include "registers/PurchInvVc.h"
#include "registers/ReceiptVc.h"
#include "registers/ShipVc.h"
#include "windows/classes.h"
#include "windows/commands.h"
#include "windows/events.h"
#include "windows/fields.h"
#include "windows/jobs.h"
#include "windows/kinds.h"
#include "windows/lists.h"
#include "windows/matrix.h"
#include "windows/needs.h"
#include "windows/records.h"
#include "windows/specifications.h"
#include "windows/startup.h"
#include "windows/windowrecord.h"

#include <algorithm>
#include <variant>

namespace {

// ---- what a command does ------------------------------------------------------------------------------------------------

// Everything works on the records that are selected in a list, or on the one that the window shows.

struct Action { // of the record, by its number; not while it is being changed
  // The operation receives record ids and not the window's values, so changes that are still
  // unsaved in the window do not reach it.
  int number;
  // With true, ChosenRecords also accepts a window in the edit state. In other states that are not
  // view the command still beeps.
  bool evenChanged = false; // it only looks at the record
};
struct Document { // printed as the record stands in the window
  int number;
};
struct Labels { // a batch of documents for the one record
  int document;
};
struct Create { // a document, which opens
  CreateFrom::Kind kind;
  // The class of the window that shows the new document, which need not resemble the source: an
  // order can open ShipmentClass or InvoiceClass.
  int opens;
};
struct WorkOut { // in the record, which is being edited then
  CreateFrom::Kind kind;
};
struct Open { // a window that belongs to this one
  int windowClass;
  // The field that gets the focus once the window is open. Item 3 of QuotationClass gives 3, so
  // typing starts in field 3 of JobProjBudgetClass.
  int field = 1;
};
using Custom = void (*)(Window window);

struct RecordCommand {
  // Together these are the key of a row. Item numbers count within one class, so the same number
  // can mean something else in the list and in the record window.
  int windowClass, item;
  // RunRecordCommand visits this, so each alternative needs an overload of Do, or the visit does
  // not compile.
  std::variant<Action, Document, Labels, Create, WorkOut, Open, Custom> what;
};

// Both tests are needed: a record that is being edited can have an id while the window holds other
// values than the database, and an id that is not positive names no stored record.
bool IsStored(Window window) { return WindowRecordState(window) == RecordState::view && WindowRecordId(window) > 0; }

// An empty result means that there is nothing to do, and callers simply return. The beep has then
// been given here for a record window, while a list with no selection stays silent.
std::vector<Recid> ChosenRecords(Window window, bool evenChanged = false) {
  if (IsList(window)) return CopyBrowseSelection(window);
  if (IsStored(window) || (evenChanged && WindowRecordState(window) == RecordState::edit))
    return {WindowRecordId(window)};
  desktop->machine.beep();
  return {};
}

// The command may have changed the record.
void ShowAgain(Window window) {
  // Only a record in the view state is read again. During an edit this is skipped, so that the
  // user's changes are not replaced by the stored values; the window is then just invalidated.
  if (IsStored(window)) {
    LoadWindowRecord(window, WindowRecordId(window));
    RefreshRecordWindow(window);
  }
  InvalidateWindowRecord(window);
}

// ---- doing it -------------------------------------------------------------------------------------------------------------

void Do(Window window, const Action &action) {
  // A list can give many ids, which go to the operation in one call; a record window gives one.
  const auto records = ChosenRecords(window, action.evenChanged);
  if (records.empty()) return;
  RunListOperation(action.number, WindowRegister(window), records);
  ShowAgain(window);
}

void Do(Window window, const Document &document) {
  const Register number = WindowRegister(window);
  if (!IsList(window)) return PrintDocument(document.number, number, WindowRecordBuffer(window));
  // One buffer serves the whole selection, each record being read into it just before it is
  // printed. A record that cannot be read is skipped, and the rest still print.
  const RecordBuffer record(number);
  for (const Recid id : CopyBrowseSelection(window))
    if (ReadRecordById(number, id, record.get())) PrintDocument(document.number, number, record.get());
}

// The common start of the reports below. The defaults come first, then the report number, the
// printer as medium and the selection text. Callers change what differs, such as the medium,
// before they pass it to StartReport.
RcVc ReportOn(int number, std::string_view selection) {
  RcVc spec;
  InitReportSpec(spec, 0);
  spec.rn = static_cast<std::int16_t>(number);
  spec.Media = Medium::printer;
  spec.SelText1 = selection;
  return spec;
}

// Unlike Document, this starts a report, which finds the record by its key text. The key is taken
// from the window's buffer.
void Do(Window window, const Labels &labels) {
  StartReport(ReportOn(labels.document, GetRecordKeyText(WindowRegister(window), WindowRecordBuffer(window))));
}

void Do(Window window, const Create &create) {
  const auto records = ChosenRecords(window);
  if (records.empty()) return;
  WaitCursor();
  // Only the first chosen record is used: with three orders selected in the list, one delivery is
  // made, from the first.
  const Recid id = CreateRecordFrom(create.kind, records.front());
  // Restored before the result is tested, so the busy pointer goes away on failure too.
  ArrowCursor();
  if (id == NoRecord) return desktop->machine.beep();
  ShowAgain(window); // an order tells what has become of it
  OpenWindowOfClass(create.opens, {.record = id, .another = true});
}

void Do(Window window, const WorkOut &work) {
  // The order matters: text still being typed in a field must reach the record before the
  // calculation reads it, and the record must be locked before its fields change. Without the lock
  // nothing is calculated. The results stand only in the window's buffer, as WorkOutRecord stores
  // nothing.
  CommitFieldEdit(window);
  if (!LockRecordForEdit(window)) return;
  WorkOutRecord(work.kind, WindowRecordBuffer(window));
  InvalidateWindowRecord(window);
}

// One that describes a job has no number in the lists: the rules of its class carry it out.
void Do(Window window, const Open &open) {
  // Both conditions must hold for the refusal: a window of another type opens even if its class
  // has no rules.
  if (GetWindowDef(open.windowClass).type == wtMaintSpec && !HasWindowRules(open.windowClass))
    return ShowLangMessage(msg::NotInThisVersion);
  const Window opened = OpenWindowOfClass(open.windowClass, {.another = true, .owner = window});
  FocusField(opened, open.field);
}

// Such a function gets only the window, so it makes its own checks on the state of the record.
void Do(Window window, Custom work) { work(window); }

// ---- what only one class does -----------------------------------------------------------------------------------------------

void PrintReceipt(Window window) {
  const ReceiptVc &receipt = Shown<ReceiptVc>(window);
  RcVc spec = ReportOn(13, IntToText(receipt.SerNr));
  spec.AskPrinter = spec.Opt2 = spec.Opt3 = 1;
  // Start and end are the same day, so a receipt of 5 March gives a period from 5 March to 5
  // March.
  spec.sStartDate = spec.sEndDate = receipt.TransDate;
  StartReport(spec);
}

void PrintPurchaseInvoice(Window window) { StartReport(ReportOn(36, IntToText(Shown<PurchInvVc>(window).SerNr))); }

// What is not stored yet is no invoice, whatever its flag says.
void PrintInvoice(Window window) {
  // A stored invoice takes the same operation, 11, as printing from the invoice list, and goes
  // there by its id.
  if (IsStored(window)) return Do(window, Action{11});
  std::int16_t &approved = Shown<InvoiceVc>(window).OKFlag;
  // The reference points into the window's own buffer, which is what gets printed. The flag is
  // therefore 0 only during the printing and gets its old value back afterwards; nothing in
  // between may load another record into that buffer.
  const std::int16_t before = std::exchange(approved, 0);
  Do(window, Document{-50});
  approved = before;
}

void ShowPaymentsOfInvoice(Window window) {
  RcVc spec = ReportOn(126, {});
  // The invoice is named by its number here, so the selection text stays empty. The result goes to
  // a window instead of the printer.
  spec.SerFrom = Shown<InvoiceVc>(window).SerNr;
  spec.Media = Medium::window;
  StartReport(spec);
}

// The flag in the window picks the document: nonzero prints -49, zero prints -45. Both print the
// values as they stand in the window.
void PrintDelivery(Window window) { Do(window, Document{Shown<ShipVc>(window).OKFlag ? -49 : -45}); }

void PrepayProject(Window window) {
  if (!IsStored(window)) return desktop->machine.beep();
  WorkOutRecord(CreateFrom::prepaymentFromProject, WindowRecordBuffer(window));
  ShowAgain(window);
}

// The rules of the document fill it in when its current row changes.
void ShowItemStatus(Window window) {
  OpenWindowOfClass(ArtStatIClass, {.owner = window});
  // Sets the row that is current already, so the rules run without the user moving. The status
  // window has to be open by then, or they would have nothing to fill.
  SetCurrentMatrixRow(window, WindowCurrentRow(window), true);
}

// Into a payment that is being made.
void ProposePayments(Window window) {
  // In the view state this does nothing, without a beep. The payment list opens the same job
  // window with no such condition.
  if (WindowRecordState(window) != RecordState::view) Do(window, Open{JobPayProposalClass});
}

void NewActivityForContract(Window window) {
  // A copy and not a reference, so the code stays the same whatever happens to the contract window
  // while the activity is opened.
  const Str<20> customer = Shown<ContractVc>(window).CustCode;
  const Window activity = OpenWindowOfClass(ActDClass, {.another = true});
  // If no new record can be started, the activity window stays as it was opened and gets no
  // customer.
  if (!NewRecordInWindow(activity)) return;
  SetField(activity, &ActivityVc::CustCode, customer);
  // Told only after SetField, so that whatever reacts to the field finds the customer there.
  TellFieldStored(activity, FieldNumber(activity, &ActivityVc::CustCode), true);
  FocusField(activity, FieldNumber(activity, &ActivityVc::EMCode));
}

void ShowPayOfEmployee(Window window) {
  RcVc spec = ReportOn(103, Shown<PersonVc>(window).PerCode);
  // Set after ReportOn, which chose the printer.
  spec.Media = Medium::window;
  StartReport(spec);
}

// What the bank did is booked only once.
template <class T, auto Booked> void BookFromBank(Window window) {
  // Booked is a pointer to a member, so one body serves two registers: Posted for BankTransVc and
  // Linked for BankLineVc. An unsaved record and one whose flag is already set both end in the
  // beep.
  if (!IsStored(window) || Shown<T>(window).*Booked) return desktop->machine.beep();
  const Window transaction = OpenWindowOfClass(TransactionClass, {.another = true});
  // A new transaction is started only if the window could be opened.
  if (transaction) NewRecordCommand(transaction);
}

// ---- the table --------------------------------------------------------------------------------------------------------------

const std::vector<RecordCommand> &Commands() {
  using namespace CreateFrom;
  // Built once, at the first call, and then shared. A list and its record window have separate
  // rows whose numbers need not agree: prepayment from an order is item 3 in OrderListClass but
  // item 4 in OrderClass. A new row must use the number the item has in that class's own menu.
  static const std::vector<RecordCommand> all = {
      // sales
      {QuotationListClass, printItem, Action{25}},
      {QuotationListClass, 1, Create{orderFromQuotation, OrderClass}},
      {QuotationListClass, 2, Create{invoiceFromQuotation, InvoiceClass}},
      {QuotationClass, printItem, Document{-38}},
      {QuotationClass, 1, Create{orderFromQuotation, OrderClass}},
      {QuotationClass, 2, ShowItemStatus},
      {QuotationClass, 3, Open{JobProjBudgetClass, 3}},
      {QuotationClass, 4, Create{invoiceFromQuotation, InvoiceClass}},
      {OrderListClass, printItem, Action{13}},
      {OrderListClass, 1, Create{deliveryFromOrder, ShipmentClass}},
      {OrderListClass, 2, Create{invoiceFromOrder, InvoiceClass}},
      {OrderListClass, 3, Create{prepaymentFromOrder, InvoiceClass}},
      {OrderListClass, 4, Action{45}},
      {OrderListClass, 5, Action{47}},
      {OrderClass, printItem, Document{-46}},
      {OrderClass, 1, Create{deliveryFromOrder, ShipmentClass}},
      {OrderClass, 2, Create{invoiceFromOrder, InvoiceClass}},
      {OrderClass, 3, ShowItemStatus},
      {OrderClass, 4, Create{prepaymentFromOrder, InvoiceClass}},
      {OrderClass, 5, Document{-37}},
      {OrderClass, 6, Action{45, true}},
      {InvoiceListClass, printItem, Action{11}},
      {InvoiceListClass, 1, Action{1}},
      {InvoiceListClass, 2, Document{-36}},
      {InvoiceListClass, 3, Action{53}},
      {InvoiceClass, printItem, PrintInvoice},
      {InvoiceClass, 1, ShowItemStatus},
      {InvoiceClass, 3, ShowPaymentsOfInvoice},
      {InvoiceClass, 4, Document{-36}},
      {ProFormaClass, 1, ShowItemStatus},
      {ReceiptListClass, 1, Action{2}},
      {ReceiptClass, printItem, PrintReceipt},
      {ReceiptClass, 3, WorkOut{receiptSplit}},
      {CustomerListClass, 1, Action{55}},
      {CustomerListClass, 3, Action{55}},
      {CustomerClass, 1, Action{55, true}},
      {ActivityListClass, 1, Action{52}},
      // contracts
      {ContractListClass, printItem, Action{9}},
      {ContractListClass, 1, Action{60}},
      {ContractListClass, 2, Action{55}},
      {ContractListClass, 3, Action{61}},
      {ContractClass, printItem, Document{-21}},
      {ContractClass, 1, Action{55, true}},
      {ContractClass, 2, NewActivityForContract},
      // purchases
      {PurchOrderListClass, printItem, Action{33}},
      {PurchOrderListClass, 1, Action{34}},
      {PurchOrderListClass, 2, Action{36}},
      {PurchOrderListClass, 3, Open{JobOrderStockClass}},
      {PurchOrderListClass, 4, Create{goodsReceiptFromPurchaseOrder, GoodsInClass}},
      {PurchOrderClass, printItem, Document{-33}},
      {PurchOrderClass, 1, Create{goodsReceiptFromPurchaseOrder, GoodsInClass}},
      {PurchOrderClass, 2, Create{purchaseInvoiceFromPurchaseOrder, PurchInvoiceClass}},
      {PurchInvoiceListClass, 1, Action{5}},
      {PurchInvoiceClass, printItem, PrintPurchaseInvoice},
      {SuppPaymentListClass, printItem, Action{7}},
      {SuppPaymentListClass, 1, Action{3}},
      {SuppPaymentListClass, 2, Action{4}},
      {SuppPaymentListClass, 3, Open{JobPayProposalClass}},
      {SuppPaymentClass, printItem, Action{27}},
      {SuppPaymentClass, 1, Action{27}},
      {SuppPaymentClass, 2, ProposePayments},
      {ExpenseListClass, 1, Action{44}},
      {PersPaymentListClass, printItem, Action{54}},
      {PersPaymentListClass, 1, Action{42}},
      {PersPaymentListClass, 2, Action{43}},
      {PersPaymentClass, printItem, Document{-17}},
      // stock
      {ItemListClass, 1, Action{38}},
      {ItemPickClass, 1, Action{38}},
      {ItemClass, 2, Action{38, true}},
      {GoodsInListClass, printItem, Action{48}},
      {GoodsInListClass, 1, Action{20}},
      {GoodsInClass, printItem, Document{-29}},
      {GoodsInClass, 1, Labels{-28}},
      {GoodsInClass, 2, Open{JobReceiptPriceClass}},
      {ShipmentListClass, printItem, Action{14}},
      {ShipmentListClass, 1, Action{15}},
      {ShipmentClass, printItem, PrintDelivery},
      {ShipmentClass, 1, Labels{-24}},
      {StockMoveClass, printItem, Document{-32}},
      {StockMoveClass, 1, WorkOut{stockMovementCosts}},
      {StockIssueClass, printItem, Document{-31}},
      {ProductionListClass, printItem, Action{8}},
      {ProductionListClass, 1, Action{37}},
      {ProductionListClass, 2, Open{JobBuildStockClass}},
      {ProductionClass, printItem, Document{-23}},
      {ProductionClass, 1, WorkOut{productionCosts}},
      // ledger
      {TransactionListClass, printItem, Action{12}},
      {TransactionClass, printItem, Document{25}},
      {SimulationListClass, printItem, Action{10}},
      {SimulationListClass, 1, Action{30}},
      {SimulationClass, printItem, Document{122}},
      {BudgetClass, 1, WorkOut{budgetSpread}},
      {RevBudgetClass, 1, WorkOut{revisedBudgetSpread}},
      {BankTransClass, 1, BookFromBank<BankTransVc, &BankTransVc::Posted>},
      {BankLineClass, 1, BookFromBank<BankLineVc, &BankLineVc::Linked>},
      {BankTransListClass, 1, Action{56}},
      {BankLineListClass, 1, Action{58}},
      {CashInListClass, printItem, Action{49}},
      {CLInDClass, printItem, Document{-20}},
      {CashOutListClass, printItem, Action{50}},
      {CashOutClass, printItem, Document{-19}},
      // system
      {UserListClass, 1, Open{SessionPickClass}},
      // payroll and projects
      {EmployeeClass, 1, ShowPayOfEmployee},
      {ProjectListClass, 1, Action{32}},
      {ProjectClass, 1, PrepayProject},
      {TimeSheetListClass, printItem, Action{46}},
      {TimeSheetListClass, 1, Action{6}},
      {TimeSheetClass, printItem, Document{-22}},
      {WorkOrderListClass, printItem, Action{51}},
      {WorkOrderClass, printItem, Document{-18}},
  };
  return all;
}

const RecordCommand *FindCommand(int windowClass, int item) {
  // The first match wins, so a second row with the same class and item would never be reached.
  const auto found = std::ranges::find_if(
      Commands(), [&](const RecordCommand &each) { return each.windowClass == windowClass && each.item == item; });
  // The pointer leads into the static table, which does not change after it is built, so callers
  // may keep it. Null means that the class has no such command.
  return found == Commands().end() ? nullptr : &*found;
}

} // namespace

// Says only that a row exists; whether the record's state allows the command is found out when it
// runs.
bool HasRecordCommand(int windowClass, int item) { return FindCommand(windowClass, item) != nullptr; }

void RunRecordCommand(Window window, int item) {
  const RecordCommand *command = FindCommand(WindowClassOf(window), item);
  // The table is asked first, so an item without a row returns silently and MayStartJob is not
  // called for it.
  if (!command || !MayStartJob()) return;
  // The visit picks the overload by the type held in the row: item 1 of OrderClass holds a Create,
  // so the one that makes a document runs. The lambda refers to local variables and must therefore
  // be called before AmidTyping returns.
  AmidTyping(window, [&] { std::visit([&](const auto &what) { Do(window, what); }, command->what); });
}

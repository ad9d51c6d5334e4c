#include "windows/records/genericrules.h"

#include "classes/cash.h"
#include "classes/frame.h"
#include "classes/ledger.h"
#include "classes/orders.h"
#include "classes/payroll.h"
#include "classes/projects.h"
#include "classes/purchase.h"
#include "classes/sales.h"
#include "classes/stock.h"
#include "classes/system.h"
#include "messages/Editing.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/ExpenseVc.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/PersPayVc.h"
#include "registers/ProdVc.h"
#include "registers/ProjTransVc.h"
#include "registers/PurchInvVc.h"
#include "registers/QTVc.h"
#include "registers/RcVc.h"
#include "registers/ReceiptVc.h"
#include "registers/ShipVc.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"
#include "registers/SuppPayVc.h"
#include "windows/frame/menuitems.h"
#include "windows/frame/menus.h"
#include "windows/frame/modules.h"
#include "windows/jobs/specifications.h"
#include "windows/lists/choices.h"
#include "windows/lists/lists.h"
#include "windows/records/fields.h"
#include "windows/records/lookups.h"
#include "windows/records/matrix.h"
#include "windows/records/recordcommands.h"
#include "windows/records/records.h"
#include "windows/records/typing.h"
#include "windows/records/valuefields.h"
#include "windows/window/events.h"
#include "windows/window/windowrecord.h"

#include <algorithm>
#include <cstring>

namespace {

// A field of any record, for tables.
struct Place {
  template <class T, class Field> Place(Field T::*field) : offset(OffsetOf(field)) {}
  int offset;
};

template <std::size_t Count> bool IsOneOf(const int (&classes)[Count], int windowClass) {
  return std::ranges::find(classes, windowClass) != std::end(classes);
}

// ---- approved documents -------------------------------------------------------------------------------------------------

// Once the flag is set, only some fields of the document can be changed, or none.
struct Approval {
  int windowClass;
  Place flag;
  std::vector<Place> open = {};
};

const std::vector<Approval> &Approvals() {
  static const std::vector<Approval> all = {
      {InvoiceClass,
       &InvoiceVc::OKFlag,
       {&InvoiceVc::PayDate, &InvoiceVc::Comment, &InvoiceVc::SalesMan, &InvoiceVc::ReminderNr, &InvoiceVc::LastRemDate,
        &InvoiceVc::VATNr, &InvoiceVc::DelTerms, &InvoiceVc::ShipAddr0, &InvoiceVc::ShipAddr1, &InvoiceVc::ShipAddr2,
        &InvoiceVc::ShipAddr3, &InvoiceVc::DelMode}},
      {ReceiptClass, &ReceiptVc::OKFlag},
      {ShipmentClass, &ShipVc::OKFlag},
      {PurchOrderClass, &POVc::OKFlag, {&POVc::PlanDel, &POVc::Closed}},
      {GoodsInClass, &GoodsInVc::OKFlag, {&GoodsInVc::Comment}},
      {PurchInvoiceClass,
       &PurchInvVc::OKFlag,
       {&PurchInvVc::InvoiceNr, &PurchInvVc::DueDate, &PurchInvVc::DiscDate, &PurchInvVc::Comment, &PurchInvVc::RepCode,
        &PurchInvVc::PayStop}},
      // Payments are approved first, and posted when the bank has made them.
      {SuppPaymentClass,
       &SuppPayVc::ApprovedFlag,
       {&SuppPayVc::TransDate, &SuppPayVc::ExchRate, &SuppPayVc::BasePayVal, &SuppPayVc::BankFee, &SuppPayVc::OKFlag}},
      {SuppPaymentClass, &SuppPayVc::OKFlag},
      {PersPaymentClass,
       &PersPayVc::ApprovedFlag,
       {&PersPayVc::TransDate, &PersPayVc::BasePayVal, &PersPayVc::BankFee, &PersPayVc::OKFlag}},
      {PersPaymentClass, &PersPayVc::OKFlag},
      {ExpenseClass, &ExpenseVc::OKFlag, {&ExpenseVc::Comment}},
      {CLInDClass, &CashInVc::OKFlag, {&CashInVc::Comment}},
      {CashOutClass, &CashOutVc::OKFlag, {&CashOutVc::Comment}},
      {ProductionClass, &ProdVc::OKFlag},
      {StockMoveClass, &StockMovVc::OKFlag},
      {StockIssueClass, &StockOutVc::OKFlag},
  };
  return all;
}

bool IsSet(Window window, Place flag) {
  const auto *stored = static_cast<const std::byte *>(WindowOriginalRecord(window));
  std::int16_t value = 0;
  if (stored && flag.offset + 2 <= WindowAt(window).loaded.size()) std::memcpy(&value, stored + flag.offset, 2);
  return value != 0;
}

// Whether all approvals that the stored record has leave something open, such as this field.
template <class Open> bool IsLeftOpen(Window window, Open isOpen) {
  if (WindowRecordState(window) == RecordState::newRecord) return true;
  return std::ranges::all_of(Approvals(), [&](const Approval &approval) {
    return approval.windowClass != WindowClassOf(window) || !IsSet(window, approval.flag) || isOpen(approval.open);
  });
}
bool IsLeftOpen(Window window, FieldRef field) {
  return IsLeftOpen(window, [&](const std::vector<Place> &open) {
    return !field.isCell() && std::ranges::find(open, field.offset, &Place::offset) != open.end();
  });
}

// The name of the tick that closes the field.
std::string NameOfApproval(Window window, FieldRef field) {
  for (const Approval &approval : Approvals()) {
    if (approval.windowClass != WindowClassOf(window) || !IsSet(window, approval.flag)) continue;
    if (!field.isCell() && std::ranges::count(approval.open, field.offset, &Place::offset) != 0) continue;
    const auto &controls = WindowDefinition(window).controls;
    const auto tick = std::ranges::find(controls, approval.flag.offset, &ControlItem::offset);
    if (tick != controls.end()) return tick->caption;
  }
  return {};
}

} // namespace

constexpr int fromTheBank[] = {BankTransClass, BankLineClass}; // which stay as it has sent them

bool GenericMayEditRecord(Window window) {
  return !IsOneOf(fromTheBank, WindowClassOf(window)) &&
         IsLeftOpen(window, [](const std::vector<Place> &open) { return !open.empty(); });
}

bool GenericMayEditField(Window window, FieldRef field, bool show) {
  if (IsLeftOpen(window, field)) return true;
  if (show) ShowErrorMessage(msg::FixedByTick, " " + NameOfApproval(window, field));
  return false;
}

bool GenericMayUseControl(Window window, FieldRef control) {
  if (WindowClassOf(window) == ReportNavClass && control == &RcVc::Custf) return CurrentModule() == systemModule;
  if (WindowClassOf(window) == ProjTransClass && control == &ProjTransVc::SourceKind) return false;
  return IsLeftOpen(window, control);
}

// A draft is marked as printed, to stay out of the batch of those that wait for it.
bool GenericShowsTick(Window window, FieldRef control) {
  const bool isDraftsMark = WindowClassOf(window) == InvoiceClass && control == &InvoiceVc::PrintFlag;
  return !isDraftsMark || IsSet(window, &InvoiceVc::OKFlag);
}

// ---- rows -----------------------------------------------------------------------------------------------------------------

bool GenericMayInsertRow(Window window, int) {
  constexpr int withFreeRows[] = {AttachedClass,   AutoTransClass,  BudgetDistClass,  UserClass,         DelTermsClass,
                                  DelModeClass,    PriceListClass,  AccessGroupClass, SimulationClass,   EmplTypeClass,
                                  RecipeClass,     UnitClass,       PercentRuleClass, PayBracketClass,   PayTypeClass,
                                  ProjBudgetClass, TimeBudgetClass, CostBudgetClass,  BatchTextClass,    PayTermsClass,
                                  DiscMatrixClass, ItemClass,       CustomerClass,    EmployeeClass,     PaySlipClass,
                                  ATDClass,        IntRateClass,    TimePriceClass,   ItemSupplierClass, ActDClass,
                                  WorkOrderClass};
  return WindowTypeOf(window) == wtBlockRows || IsOneOf(withFreeRows, WindowClassOf(window));
}

bool GenericMayDeleteRow(Window window, int row) {
  constexpr int besides[] = {AccAmountClass, CustPriceClass, GoodsInClass,
                             ShipmentClass,  StockMoveClass, StockIssueClass};
  if (!IsChanging(window)) return false;
  const bool isFree = GenericMayInsertRow(window, row) || IsOneOf(besides, WindowClassOf(window));
  return isFree && IsLeftOpen(window, FieldRef{.row = row});
}

// ---- Enter in rows --------------------------------------------------------------------------------------------------------

bool GenericRowEnter(Window window, FieldRef from) {
  struct Jump {
    int windowClass;
    Place from, to;
    bool nextRow = true;
  };
  static const Jump jumps[] = {
      {ReceiptClass, &ReceiptVc::Row::InvNr, &ReceiptVc::Row::RecVal, false},
      {SuppPaymentClass, &SuppPayVc::Row::InvSerNr, &SuppPayVc::Row::Sum, false},
      {QuotationClass, &QTVc::Row::Quant, &QTVc::Row::ArtCode},
      {OrderClass, &OrderVc::Row::Quant, &OrderVc::Row::ArtCode},
      {InvoiceClass, &InvoiceVc::Row::Quant, &InvoiceVc::Row::ArtCode},
      {PurchOrderClass, &POVc::Row::Qty, &POVc::Row::ItemCode},
      {PurchOrderClass, &POVc::Row::Price, &POVc::Row::ItemCode},
  };
  for (const Jump &jump : jumps)
    if (jump.windowClass == WindowClassOf(window) && from.isCell() && jump.from.offset == from.offset)
      return !FocusField(window, CellNumberAt(window, from.row + jump.nextRow, jump.to.offset));
  return true;
}

int FirstFocusField(int windowClass) {
  // Their first field is a number, which they get when they are stored.
  constexpr int documents[] = {ReceiptClass, TransactionClass, PurchInvoiceClass, SuppPaymentClass, AccAmountClass,
                               GoodsInClass, SimulationClass,  TimeSheetClass,    QuotationClass,   PurchOrderClass,
                               InvoiceClass, OrderClass,       StockMoveClass,    ExpenseClass,     PersPaymentClass,
                               CLInDClass,   CashOutClass};
  return IsOneOf(documents, windowClass) ? 2 : 1;
}

// Deliveries come from orders, what projects are to invoice from the work on them, and what the bank tells in its files.
bool MayCreateRecords(int windowClass) {
  return windowClass != ShipmentClass && windowClass != ProjTransClass && !IsOneOf(fromTheBank, windowClass);
}

// ---- choices ---------------------------------------------------------------------------------------------------------------

void GenericAfterOpen(Window window) { FillKnownChoices(window); }

bool GenericBeforeDefaultAction(Window window) {
  if (!IsChoiceWindow(window)) return true;
  ClosePickWindow(window, ChosenCode(window).value_or(std::string()));
  return false;
}

// The code that a list to choose from is for stands in its first column.
void GenericPickSelected(Window window) {
  const Recid id = FirstSelectedId(window);
  const auto &columns = WindowDefinition(window).listColumns;
  void *record = WindowRecordBuffer(window);
  if (id == NoRecord || columns.empty() || !ReadRecordById(WindowRegister(window), id, record)) return;
  const ListColumn &code = columns[0];
  ClosePickWindow(window, code.type == ftComputed ? ComputedColumn(WindowClassOf(window), record)
                                                  : Field2StrEx(static_cast<const std::byte *>(record) + code.offset,
                                                                code.type, code.length));
}

str255 GenericComputedText(Window window, FieldRef field) { return NamedValue(window, field); }
void GenericStoreComputed(Window window, FieldRef field, std::string_view text) { SetNamedValue(window, field, text); }

bool GenericBeforeQueueJob(Window window) { return MayQueueAsOne(window); }

// ---- fields that follow -----------------------------------------------------------------------------------------------------

void GenericFieldStored(Window window, FieldRef field, bool changed) {
  if (!changed) return;
  TakeOverNames(window, field);
  const WindowType type = WindowTypeOf(window);
  if (type == wtReportSpec || type == wtExportSpec || type == wtMaintSpec) SpecificationFieldStored(window, field);
}

// ---- commands ---------------------------------------------------------------------------------------------------------------

void GenericMenuItem(Window window, int item) { RunRecordCommand(window, item); }
void GenericRunOrPrint(Window window) { RunRecordCommand(window, printItem); }

void GenericActivated(Window window) {
  if (FindRecordCommand(WindowClassOf(window), printItem)) EnableMenuItem(Menu::file, FileItem::print, true);
}

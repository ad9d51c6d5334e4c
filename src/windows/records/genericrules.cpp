#include "windows/records/genericrules.h"

#include "classes/frame.h"
#include "classes/orders.h"
#include "classes/projects.h"
#include "classes/purchase.h"
#include "classes/sales.h"
#include "classes/traits.h"
#include "messages/Editing.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/ProjTransVc.h"
#include "registers/QTVc.h"
#include "registers/RcVc.h"
#include "registers/ReceiptVc.h"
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
#include "windows/window/controls.h"
#include "windows/window/events.h"
#include "windows/window/kinds.h"
#include "windows/window/windowrecord.h"

#include <algorithm>
#include <span>

namespace {

// Whether `trait`, one of the lists of window classes in WindowTrait, contains the class.
bool Is(std::span<const int> trait, int windowClass) { return std::ranges::count(trait, windowClass) != 0; }

// ---- approved documents -------------------------------------------------------------------------------------------------

std::vector<const Approval *> ApprovalsIn(Window window) {
  if (!StoredIn(window) || WindowRecordState(window) == RecordState::newRecord) return {};
  return ApprovalsOf(StoredIn(window), WindowOriginalRecord(window));
}

bool LeavesOpen(const Approval &approval, FieldRef field) {
  return std::ranges::any_of(approval.open, [&](const FieldPlace &open) { return open.holds(field); });
}

// A record can have several approvals, and each leaves only some fields open to changes. Returns one that forbids
// changing `field`, or null.
const Approval *ApprovalThatCloses(Window window, FieldRef field) {
  for (const Approval *approval : ApprovalsIn(window))
    if (!LeavesOpen(*approval, field)) return approval;
  return nullptr;
}

std::string NameOfTick(Window window, const Approval &approval) {
  const auto &controls = WindowDefinition(window).controls;
  const auto tick = std::ranges::find(controls, approval.tick.offset, &ControlItem::offset);
  return tick == controls.end() ? std::string() : tick->caption;
}

} // namespace

bool GenericMayEditRecord(Window window) {
  return !Is(WindowTrait::readonly, WindowClassOf(window)) &&
         std::ranges::none_of(ApprovalsIn(window), [](const Approval *approval) { return approval->open.empty(); });
}

bool GenericMayEditField(Window window, FieldRef field, bool show) {
  const Approval *approval = ApprovalThatCloses(window, field);
  if (!approval) return true;
  if (show) ShowErrorMessage(msg::FixedByTick, " " + NameOfTick(window, *approval));
  return false;
}

bool GenericMayUseControl(Window window, FieldRef control) {
  if (WindowClassOf(window) == ReportNavClass && control == &RcVc::Custf) return CurrentModule() == systemModule;
  if (WindowClassOf(window) == ProjTransClass && control == &ProjTransVc::SourceKind) return false;
  const auto &controls = WindowDefinition(window).controls;
  const bool isCalculated = control.number < std::ssize(controls) && IsCalculatedTick(controls[control.number]);
  if (isCalculated) ShowLangMessage(msg::ValueIsCalculated);
  return !isCalculated && GenericMayEditField(window, control, true);
}

// A draft invoice has PrintFlag set, so that the batch that prints unprinted invoices skips it. The window shows this
// tick only after the invoice was approved.
bool GenericShowsTick(Window window, FieldRef control) {
  const bool isDraftsMark = WindowClassOf(window) == InvoiceClass && control == &InvoiceVc::PrintFlag;
  return !isDraftsMark || Loaded<InvoiceVc>(window).OKFlag;
}

// ---- rows -----------------------------------------------------------------------------------------------------------------

bool GenericMayInsertRow(Window window, int) {
  return WindowTypeOf(window) == wtBlockRows || Is(WindowTrait::freerows, WindowClassOf(window));
}

bool GenericMayDeleteRow(Window window, int row) {
  if (!IsChanging(window)) return false;
  const bool isFree = GenericMayInsertRow(window, row) || Is(WindowTrait::shrinking, WindowClassOf(window));
  return isFree && !ApprovalThatCloses(window, FieldRef{.row = row});
}

// ---- where Enter moves the focus in rows ----------------------------------------------------------------------------

bool GenericRowEnter(Window window, FieldRef from) {
  struct Jump {
    int windowClass;
    FieldPlace from, to;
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

int FirstFocusField(int windowClass) { return Is(WindowTrait::numbered, windowClass) ? 2 : 1; }
bool MayCreateRecords(int windowClass) { return !Is(WindowTrait::brought, windowClass); }

// ---- choices ---------------------------------------------------------------------------------------------------------------

void GenericAfterOpen(Window window) { FillKnownChoices(window); }

bool GenericBeforeDefaultAction(Window window) {
  if (!IsChoiceWindow(window)) return true;
  ClosePickWindow(window, ChosenCode(window).value_or(std::string()));
  return false;
}

void GenericPickSelected(Window window) {
  const Recid id = FirstSelectedId(window);
  void *record = WindowRecordBuffer(window);
  if (id == NoRecord || !ReadRecordById(WindowRegister(window), id, record)) return;
  ClosePickWindow(window, CodeInList(WindowClassOf(window), record));
}

str255 GenericComputedText(Window window, FieldRef field) { return NamedValue(window, field); }
void GenericStoreComputed(Window window, FieldRef field, std::string_view text) { SetNamedValue(window, field, text); }

bool GenericBeforeQueueJob(Window window) { return MayQueueAsOne(window); }

// ---- after a field was typed ----------------------------------------------------------------------------------------

void GenericFieldStored(Window window, FieldRef field, bool changed) {
  if (!changed) return;
  LookUpTypedCode(window, field);
  const WindowType type = WindowTypeOf(window);
  if (type == wtReportSpec || type == wtExportSpec || type == wtMaintSpec) SpecificationFieldStored(window, field);
}

// ---- commands ---------------------------------------------------------------------------------------------------------------

void GenericMenuItem(Window window, int item) { RunRecordCommand(window, item); }
void GenericRunOrPrint(Window window) { RunRecordCommand(window, printItem); }

void GenericActivated(Window window) {
  if (FindRecordCommand(WindowClassOf(window), printItem)) EnableMenuItem(Menu::file, FileItem::print, true);
}

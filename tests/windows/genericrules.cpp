// The rules that many window classes share, tested with the program's own windows.
#include "support/windows.h"

#include "classes/cash.h"
#include "classes/documents.h"
#include "classes/exports.h"
#include "classes/orders.h"
#include "classes/payroll.h"
#include "classes/purchase.h"
#include "classes/sales.h"
#include "classes/settings.h"
#include "classes/stock.h"
#include "classes/system.h"
#include "messages/Editing.h"
#include "registers/AccessVc.h"
#include "registers/ActivityVc.h"
#include "registers/CustVc.h"
#include "registers/DocRowVc.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/PersonVc.h"
#include "registers/RcVc.h"
#include "registers/SuppPayVc.h"
#include "values/AccessKind.h"
#include "windows/frame/commands.h"
#include "windows/frame/shell.h"
#include "windows/lists/lists.h"
#include "windows/needs.h"
#include "windows/records/editor.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/records/recordcommands.h"
#include "windows/records/records.h"
#include "windows/records/typing.h"
#include "windows/window/events.h"
#include "windows/window/windowrecord.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

// Stands in for a function of a higher layer that the commands call.
static Recid created = NoRecord;

Recid CreateRecordFrom(CreateFrom::Kind, Recid) { return created; }

namespace {

class GenericRules : public testing::Test {
protected:
  GenericRules() {
    using Payment = SuppPayVc;
    const RegisterRules rules[] = {
        Rules<InvoiceVc>{.approvals = {{&InvoiceVc::OKFlag, {&InvoiceVc::Comment}}}},
        Rules<GoodsInVc>{.approvals = {{&GoodsInVc::OKFlag, {&GoodsInVc::Comment}}}},
        Rules<Payment>{.approvals = {{&Payment::ApprovedFlag, {&Payment::BankFee}}, {&Payment::OKFlag}}},
    };
    AddRules(rules);
  }

  template <class T> Recid store(const T &values) {
    Record<T> record(values);
    EXPECT_EQ(InsertRecord(record), 0);
    return record.id;
  }
  Window open(int windowClass, Recid record = 0) {
    const Window window = OpenWindowOfClass(windowClass, {.record = record, .another = true});
    windows.settle();
    return window;
  }
  template <class T, class Field> bool mayEdit(Window window, Field T::*field) {
    return FocusField(window, FieldNumber(window, field)) && MayEditFocusField(window, false);
  }

  OpenWindows windows;
};

} // namespace

TEST_F(GenericRules, AnApprovalLeavesSomeFieldsOpen) {
  InvoiceVc invoice{.SerNr = 1};
  const Window draft = open(InvoiceClass, store(invoice));
  EXPECT_TRUE(mayEdit(draft, &InvoiceVc::CustCode));
  invoice.SerNr = 2, invoice.OKFlag = 1;
  const Window approved = open(InvoiceClass, store(invoice));
  EXPECT_FALSE(mayEdit(approved, &InvoiceVc::CustCode));
  windows.screen.type("9");
  EXPECT_EQ(WindowRecordState(approved), RecordState::view); // still "view": closing the window asks nothing
  EXPECT_TRUE(mayEdit(approved, &InvoiceVc::Comment));
  LockRecordForEdit(approved);
  EXPECT_EQ(WindowRecordState(approved), RecordState::edit);
  Shown<InvoiceVc>(approved).OKFlag = 0; // only the stored record counts
  EXPECT_FALSE(mayEdit(approved, &InvoiceVc::CustCode));

  // Payments are first approved and then posted. A posted payment cannot be changed at all.
  const Window payment = open(SuppPaymentClass, store(SuppPayVc{.SerNr = 1, .ApprovedFlag = 1}));
  EXPECT_TRUE(mayEdit(payment, &SuppPayVc::BankFee));
  EXPECT_FALSE(mayEdit(payment, &SuppPayVc::PayMode));
  const Window posted = open(SuppPaymentClass, store(SuppPayVc{.SerNr = 2, .ApprovedFlag = 1, .OKFlag = 1}));
  LockRecordForEdit(posted);
  EXPECT_EQ(WindowRecordState(posted), RecordState::view);
}

TEST_F(GenericRules, TypingWhereNothingMayBeChangedSaysWhyEachTime) {
  const Window approved = open(InvoiceClass, store(InvoiceVc{.SerNr = 2, .OKFlag = 1}));
  FocusField(approved, FieldNumber(approved, &InvoiceVc::CustCode));
  windows.screen.type("9");
  windows.screen.type("9");
  ASSERT_EQ(shownMessages.size(), 2u);
  for (const ShownMessage &message : shownMessages) {
    EXPECT_EQ(message.number, msg::FixedByTick);
    EXPECT_GT(message.text.size(), 1u) << "names the tick";
  }
  EXPECT_EQ(EditorText(approved), "");
}

// Users type names where the record has a number. An unknown name has to be refused, or it would be stored as a right
// to nothing.
TEST_F(GenericRules, WhatHasANameIsChosenByIt) {
  const auto type = [&](Window window, int field, std::string_view text) {
    EXPECT_TRUE(FocusField(window, field));
    windows.retype(window, text);
    return CommitFieldEdit(window);
  };
  const Window group = open(AccessGroupClass);
  NewRecordCommand(group);
  EXPECT_FALSE(type(group, CellNumber(group, 0, &AccessVc::Row::Id), "Customers")) << "of which kind?";
  CloseEditor(group);
  EXPECT_TRUE(type(group, CellNumber(group, 0, &AccessVc::Row::Kind), "window "));
  EXPECT_FALSE(type(group, CellNumber(group, 0, &AccessVc::Row::Id), "Pay"));
  EXPECT_EQ(EditorText(group), "Pay");
  EXPECT_TRUE(type(group, CellNumber(group, 0, &AccessVc::Row::Id), " customers "));
  EXPECT_EQ(RowsOf(Shown<AccessVc>(group))[0].Id, CustomerListClass);

  constexpr int slips = 101, slipsForTheBank = 161; // an export of the same name
  for (const auto &[line, right] : {std::pair("Pay slips", slips), {"161\tPay slips", slipsForTheBank}}) {
    const int row = MatrixRowCount(group);
    FocusField(group, CellNumber(group, row, &AccessVc::Row::Id));
    RowsOf(Shown<AccessVc>(group))[row].Kind = AccessKind::reportOrExport;
    PasteSpecial(group);
    windows.settle();
    windows.screen.chooseLine(WindowAt(shell.current).listBox, line);
    CommitFieldEdit(group);
    EXPECT_EQ(RowsOf(Shown<AccessVc>(group))[row].Id, right);
  }

  const Window run = open(ExpRegisterClass); // users type the name of a register, the export needs its number
  EXPECT_TRUE(type(run, FieldNumber(run, &RcVc::Opt1), "Customers"));
  EXPECT_EQ(Shown<RcVc>(run).Opt1, CustVc::number);
  FocusField(run, FieldNumber(run, &RcVc::Opt1));
  EXPECT_EQ(EditorText(run), "Customers");

  const Window element = open(DocFldVClass);
  EXPECT_TRUE(type(element, FieldNumber(element, &DocRowVc::FieldCode), "Due date"));
  FocusField(element, FieldNumber(element, &DocRowVc::FieldCode));
  EXPECT_EQ(EditorText(element), "Due date");
}

TEST_F(GenericRules, AColumnThatIsOnlyShownSaysSo) {
  const Window order = open(OrderClass);
  NewRecordCommand(order);
  WindowAt(order).tab = 2;
  ASSERT_TRUE(FocusField(order, CellNumber(order, 0, &OrderVc::Row::ShipQty)));
  windows.screen.type("5");
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::ValueIsCalculated}));
  EXPECT_EQ(EditorText(order), "");
}

TEST_F(GenericRules, RowsComeAndGoWhereTheyBelongToTheUser) {
  const Window settings = open(PayModesClass);
  EXPECT_TRUE(AskMayInsertRow(settings, 0));
  EXPECT_FALSE(AskMayDeleteRow(settings, 0)); // only while the settings are being changed
  InsertRowCommand(settings, 0);
  EXPECT_EQ(MatrixRowCount(settings), 1);
  DeleteOrCloseRow(settings, 0);
  EXPECT_EQ(MatrixRowCount(settings), 0);

  PersonVc employee{.PerCode = "ANNA"};
  AddRow(employee, {.PayType = "BASE"});
  const Window person = open(EmployeeClass, store(employee));
  FreeRecordRows(PersonVc::number, &employee);
  DeleteOrCloseRow(person, 0);
  EXPECT_EQ(MatrixRowCount(person), 0);

  GoodsInVc receipt{.SerNr = 1, .OKFlag = 1};
  AddRow(receipt, {.ItemCode = "A"});
  const Window approved = open(GoodsInClass, store(receipt));
  FreeRecordRows(GoodsInVc::number, &receipt);
  DeleteOrCloseRow(approved, 0);
  EXPECT_EQ(MatrixRowCount(approved), 1);
}

// Bank transactions only come from the bank. A user could not fill in a new one, and a copy would be posted twice.
TEST_F(GenericRules, WhatTheBankTellsIsNotMadeByHand) {
  for (const int list : {BankTransListClass, BankLineListClass}) EXPECT_FALSE(WindowCommandState(open(list)).newRecord);
}

TEST_F(GenericRules, ANewRowHasNothingEntered) {
  const Window window = open(GoodsInClass);
  InsertMatrixRow(window, 0, 1);
  const GoodsInVc::Row &row = RowsOf(Shown<GoodsInVc>(window))[0];
  EXPECT_EQ(row.PORow, -1); // not shown in the window
  EXPECT_TRUE(row.Price.isBlank());
}

TEST_F(GenericRules, ACustomerBringsHisWarningAndNobodyABeep) {
  CustVc customer{.Code = "ACME"};
  customer.WarnText = "Pays late";
  store(customer);
  const Window window = open(ActDClass);
  const auto enter = [&](std::string_view code) {
    FocusField(window, FieldNumber(window, &ActivityVc::CustCode));
    windows.retype(window, code);
    CommitFieldEdit(window);
  };
  enter("ACME");
  ASSERT_EQ(shownMessages.size(), 1u);
  EXPECT_EQ(shownMessages[0].text, "Pays late");
  enter("NOBODY");
  EXPECT_EQ(windows.screen.machine.beeps, 1);
}

TEST_F(GenericRules, ADocumentMadeFromAnotherOneOpens) {
  const ClassCommand commands[] = {{OrderClass, 2, command::Create{CreateFrom::invoiceFromOrder, InvoiceClass}}};
  AddRecordCommands(commands);
  const Window order = open(OrderClass, store(OrderVc{.SerNr = 1}));
  TellMenuItem(order, 2);
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::NothingToCreate}));
  created = store(InvoiceVc{.SerNr = 77});
  TellMenuItem(order, 2);
  EXPECT_EQ(Shown<InvoiceVc>(FindWindowOfClass(InvoiceClass)).SerNr, 77);
}

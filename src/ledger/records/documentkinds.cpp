/*
 * Lets code that has only a register number and an untyped pointer reach the serial number, date
 * and approval of a document. DocumentKinds builds a table with the offsets of these fields, and
 * FindDocumentKind looks up its rows by register number. The other functions go through that
 * lookup, and two of them copy a field out of the record at its offset. Registers that are not in
 * the table get a neutral answer: null, 0, an empty date or false.
 */
#include "ledger/records/documentkinds.h"

#include "blocks/BankTransNrBlock.h"
#include "blocks/CashInNrBlock.h"
#include "blocks/CashOutNrBlock.h"
#include "blocks/ExpenseNrBlock.h"
#include "blocks/GoodsInNrBlock.h"
#include "blocks/InvoiceNrBlock.h"
#include "blocks/OrderNrBlock.h"
#include "blocks/PersPayNrBlock.h"
#include "blocks/ProductionNrBlock.h"
#include "blocks/PurchInvNrBlock.h"
#include "blocks/PurchOrderNrBlock.h"
#include "blocks/QuotationNrBlock.h"
#include "blocks/ReceiptNrBlock.h"
#include "blocks/ShipmentNrBlock.h"
#include "blocks/SimulationNrBlock.h"
#include "blocks/StockIssueNrBlock.h"
#include "blocks/StockMoveNrBlock.h"
#include "blocks/SuppPayNrBlock.h"
#include "blocks/TimeSheetNrBlock.h"
#include "blocks/TransactionNrBlock.h"
#include "database/records/rules.h"
#include "registers/AccAmountVc.h"
#include "registers/BankTransVc.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/ContractVc.h"
#include "registers/ExpenseVc.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/PaySlipVc.h"
#include "registers/PersPayVc.h"
#include "registers/ProdVc.h"
#include "registers/PurchInvVc.h"
#include "registers/QTVc.h"
#include "registers/ReceiptVc.h"
#include "registers/ShipVc.h"
#include "registers/SimulationVc.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"
#include "registers/SuppPayVc.h"
#include "registers/TimeSheetVc.h"
#include "registers/TransactionVc.h"

#include <algorithm>
#include <array>

namespace {

using CompanyStart = std::int32_t LastNumbersBlock::*;
using UserStart = std::int32_t UserVc::*;

// Turns field pointers into a row of the table. All fields of a document must belong to the same
// class T, which also gives the register number, so a row that mixes two registers does not
// compile. The parameter types also fix the sizes that are read later: 32 bits for the serial
// number and 16 for the approval.
template <class T>
DocumentKind Kind(BlockNumber series, LockGroup lock, std::int32_t T::*serial, tLongDate T::*date,
                  std::int16_t T::*approved = nullptr, CompanyStart company = nullptr, UserStart user = nullptr) {
  // A missing approval field becomes -1 and not 0, because 0 is the offset of the first field in a
  // record.
  return {T::number, series, lock, OffsetOf(serial), OffsetOf(date), approved ? OffsetOf(approved) : -1, company, user};
}

} // namespace

// In each row, {} in the place of the approval field means that the document has none, as for
// orders and quotations. Series 0 means no number series, as for contracts. The last two fields
// can be left out separately: quotations have a preferred number of the company but none of the
// user. Give each register one row only, since a second one would replace the first in
// FindDocumentKind. The table is static, so pointers to its rows stay valid.
std::span<const DocumentKind> DocumentKinds() {
  using enum LockGroup;
  using Last = LastNumbersBlock;
  using User = UserVc;
  // clang-format off
  static const DocumentKind kinds[] = {
      // ledger
      Kind(TransactionNrBlock::number, ledger, &TransactionVc::Number, &TransactionVc::TransDate, {}, &Last::PrefTransactionNr, &User::PrefTransactionNr),
      Kind(SimulationNrBlock::number, ledger, &SimulationVc::SerNr, &SimulationVc::TransDate),
      Kind(0, ledger, &AccAmountVc::SerNr, &AccAmountVc::TransDate),
      Kind(0, ledger, &PaySlipVc::SerNr, &PaySlipVc::TransDate),
      Kind(BankTransNrBlock::number, none, &BankTransVc::SerNr, &BankTransVc::TransDate, {}, &Last::PrefBankTransNr),
      // sales
      Kind(QuotationNrBlock::number, none, &QTVc::SerNr, &QTVc::TransDate, {}, &Last::PrefQuotationNr),
      Kind(OrderNrBlock::number, none, &OrderVc::SerNr, &OrderVc::OrdDate, {}, &Last::PrefOrderNr, &User::PrefOrderNr),
      Kind(ShipmentNrBlock::number, none, &ShipVc::SerNr, &ShipVc::ShipDate, &ShipVc::OKFlag, &Last::PrefShipmentNr, &User::PrefShipmentNr),
      Kind(InvoiceNrBlock::number, subLedger, &InvoiceVc::SerNr, &InvoiceVc::TransDate, &InvoiceVc::OKFlag, &Last::PrefInvoiceNr, &User::PrefInvoiceNr),
      Kind(ReceiptNrBlock::number, subLedger, &ReceiptVc::SerNr, &ReceiptVc::TransDate, &ReceiptVc::OKFlag, &Last::PrefReceiptNr, &User::PrefReceiptNr),
      Kind(0, none, &ContractVc::SerNr, &ContractVc::TransDate),
      // purchase
      Kind(PurchOrderNrBlock::number, none, &POVc::SerNr, &POVc::TransDate),
      Kind(PurchInvNrBlock::number, subLedger, &PurchInvVc::SerNr, &PurchInvVc::TransDate, &PurchInvVc::OKFlag, &Last::PrefPurchaseInvNr, &User::PrefPurchaseInvNr),
      Kind(SuppPayNrBlock::number, subLedger, &SuppPayVc::SerNr, &SuppPayVc::TransDate, &SuppPayVc::OKFlag, &Last::PrefSupplierPaymentNr, &User::PrefSupplierPaymentNr),
      Kind(ExpenseNrBlock::number, none, &ExpenseVc::SerNr, &ExpenseVc::TransDate, &ExpenseVc::OKFlag),
      Kind(PersPayNrBlock::number, none, &PersPayVc::SerNr, &PersPayVc::TransDate, &PersPayVc::OKFlag),
      // stock
      Kind(GoodsInNrBlock::number, none, &GoodsInVc::SerNr, &GoodsInVc::TransDate, &GoodsInVc::OKFlag, &Last::PrefGoodsReceiptNr, &User::PrefGoodsReceiptNr),
      Kind(StockMoveNrBlock::number, none, &StockMovVc::SerNr, &StockMovVc::TransDate, &StockMovVc::OKFlag),
      Kind(StockIssueNrBlock::number, none, &StockOutVc::SerNr, &StockOutVc::TransDate, &StockOutVc::OKFlag),
      Kind(ProductionNrBlock::number, none, &ProdVc::SerNr, &ProdVc::TransDate, &ProdVc::OKFlag),
      // projects
      Kind(TimeSheetNrBlock::number, none, &TimeSheetVc::SerNr, &TimeSheetVc::TransDate, {}, &Last::PrefTimeSheetNr),
      // cash register
      Kind(CashInNrBlock::number, none, &CashInVc::SerNr, &CashInVc::TransDate, &CashInVc::OKFlag),
      Kind(CashOutNrBlock::number, none, &CashOutVc::SerNr, &CashOutVc::TransDate, &CashOutVc::OKFlag),
  };
  // clang-format on
  return kinds;
}

// The rows are sorted into an array with one place for each register, once, at the first call.
// After that, a lookup is a single array access, cheap enough for each check of a record.
const DocumentKind *FindDocumentKind(Register number) {
  static const auto byRegister = [] {
    std::array<const DocumentKind *, LastRegister + 1> kinds{};
    for (const DocumentKind &kind : DocumentKinds()) kinds[kind.number] = &kind;
    return kinds;
  }();
  // The range is checked before the array is read. Numbers inside the range that have no row give
  // null as well.
  return number >= 0 && number <= LastRegister ? byRegister[number] : nullptr;
}

// The result 0 has two causes: the register has no documents, or its row has series 0, as for
// contracts and pay slips. NumberSeriesOf returns an empty list for both.
BlockNumber SeriesBlockOfRegister(Register number) {
  const DocumentKind *kind = FindDocumentKind(number);
  return kind ? kind->series : 0;
}

// `document` must point to a record of the register `number`, since the offset is applied without
// a further check. If there is no row, the date keeps its initial value.
tLongDate GetRecordDate(Register number, const void *document) {
  tLongDate date;
  if (const DocumentKind *kind = FindDocumentKind(number))
    std::memcpy(&date, static_cast<const std::byte *>(document) + kind->date, sizeof date);
  return date;
}

bool IsApproved(Register number, const void *document) {
  const DocumentKind *kind = FindDocumentKind(number);
  std::int16_t flag = 0;
  // The offset has to be tested too: with -1, the copy would start one byte before the record.
  // Orders have no approval field here, so the answer for them is false even when they are closed.
  if (kind && kind->approved >= 0)
    std::memcpy(&flag, static_cast<const std::byte *>(document) + kind->approved, sizeof flag);
  return flag != 0;
}

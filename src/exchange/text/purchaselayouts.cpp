// The columns that suppliers, purchase orders, goods receipts, purchase invoices and payments have in text files.
#include "exchange/text/layouts.h"
#include "ledger/money/amounts.h"
#include "modules/stock/goodsreceipts.h"
#include "registers/BankVc.h"
#include "registers/GoodsInVc.h"
#include "registers/ItemVc.h"
#include "registers/POVc.h"
#include "registers/PurchInvVc.h"
#include "registers/SuppPayVc.h"
#include "registers/SupplierVc.h"

namespace {

// ---- goods receipts -------------------------------------------------------------------------------------------------

// The price "S" stands for the cost price of the item.
bool TakePrice(GoodsInVc &receipt, void *data, std::string_view, std::string_view text) {
  // Other texts, such as "12.50" or "S1", are left to the standard reading.
  if (text != "S" && text != "s") return false;
  auto &row = *static_cast<GoodsInVc::Row *>(data);
  // The row needs its item code by now; in the version 1 layout, that column comes before the
  // price. If no such item is found, the price becomes blank.
  const auto item = Find<ItemVc>(row.ItemCode);
  row.Price = item ? CostPriceIn(receipt, *item) : m4val::blank();
  return true;
}

// ---- purchase invoices ----------------------------------------------------------------------------------------------

constexpr std::string_view purchaseInvoiceHeader = "SerNr InvDate InvTotal RegDate InvoiceNr OKFlag PayTerm VECode "
                                                   "VEName DueDate DiscDate PayRef BankAccount UserCode "
                                                   "DiscSum TransDate InvType VATVal CredAccount PayToCode PayAccount "
                                                   "Attest CurncyCode ExchRate VATKind VATCode Comment "
                                                   "CalcVATVal PayStop Objects PrelFlag RepCode CredInv";

// In the file, the number of the credited invoice is in a row of kind 3. The record has it in its own field `CredInv`.
str255 GiveCredited(const PurchInvVc &invoice, const void *, std::string_view) { return IntToText(invoice.CredInv); }
// The number goes to the invoice and not to the row, so if several rows of kind 3 have one, the
// last one read stays.
bool TakeCredited(PurchInvVc &invoice, void *, std::string_view, std::string_view text) {
  // `CredInv` is also a column of the header line, so an empty cell here must not overwrite a
  // number that was read there.
  if (!text.empty()) invoice.CredInv = TextToInt(text);
  return true;
}

void CompletePurchaseInvoice(PurchInvVc &invoice) {
  // The first column of a row is both its kind and `Excluded`. Only 1 means excluded: a row of
  // kind 3 would otherwise keep 3 here, and it gets 0.
  for (PurchInvVc::Row &row : RowsOf(invoice)) row.Excluded = row.Excluded == 1;
  // 0 and negative numbers all become -1, so a single value means that no invoice is credited. An
  // export writes it as -1, which is read back as -1.
  if (invoice.CredInv <= 0) invoice.CredInv = -1;
}

// ---- payments -------------------------------------------------------------------------------------------------------

// A second amount on a line becomes a second row for the same invoice.
bool TakeSecondAmount(SuppPayVc &payment, void *data, std::string_view, std::string_view text) {
  const m4val amount = TextToM4Val(text);
  // An amount of 0 adds no row. The result is still true, because the column is then done and must
  // not be read in the standard way.
  if (!data || amount.isZero()) return true;
  auto &row = *static_cast<SuppPayVc::Row *>(data);
  AddRow(payment, row);
  row.Sum = amount;
  return true;
}

} // namespace

std::span<const RecordLayout> PurchaseLayouts() {
  // The search takes the first entry marked as current, so a register should have just one. The
  // older entries leave the mark out and serve only files with exactly their version: goods
  // receipts of version 1 use the second `GoodsInVc` entry, those of version 2 the first.
  static const RecordLayout layouts[] = {
      Layout<GoodsInVc>{.version = 2, .current = true, .own = "Price", .take = TakePrice},
      Layout<POVc>{.version = 1, .current = true},
      Layout<PurchInvVc>{
          .version = 1,
          .current = true,
          .header = purchaseInvoiceHeader,
          .rows = {{3, "Excluded ?Credited"}, {0, "Excluded Account Objects Comment Sum ItemCode Qty PRCode VATCode"}},
          .take = TakeCredited,
          .give = GiveCredited,
          .complete = CompletePurchaseInvoice,
      },
      Layout<SuppPayVc>{.version = 1, .current = true, .own = "Sum2", .take = TakeSecondAmount},

      // ---- written by older versions
      Layout<GoodsInVc>{
          .version = 1,
          .header =
              "SerNr RegDate TransDate Comment VECode VEName PONr Location OKFlag CurncyCode ExchRate - Total TotQty",
          .rows = {{0, "ItemCode Qty Spec ?Price SerialNr PORow - UnitCost"}},
          .take = TakePrice,
      },
      Layout<SupplierVc>{
          .version = 1,
          .header =
              "Code Name Contact / Addr1 Addr2 Addr3 / Phone Fax Comment PayTerm VATKind CustNr BankAccount PurchAcc "
              "CredAccount PayToCode BankCode ForeignBank SuppCat CurncyCode OrgNr",
      },
      Layout<PurchInvVc>{.version = 99, .header = purchaseInvoiceHeader, .complete = CompletePurchaseInvoice},
      Layout<BankVc>{.version = 1, .header = "Code Name ClearingCode BankAccount"},
  };
  // The span refers to the array itself, and so do the pointers that a search returns. They stay
  // valid because the array is static.
  return layouts;
}

// The columns that customers, items, invoices, orders, quotations, deliveries and receipts have in text files.
#include "blocks/SalesAccBlock.h"
#include "exchange/text/layouts.h"
#include "ledger/money/paymentreferences.h"
#include "ledger/money/prices.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "ledger/money/totals.h"
#include "ledger/stock/goods.h"
#include "modules/sales/receipts.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/CustVc.h"
#include "registers/DelModeVc.h"
#include "registers/DelTermsVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "registers/OrderVc.h"
#include "registers/PayTermsVc.h"
#include "registers/PriceVc.h"
#include "registers/QTVc.h"
#include "registers/ShipVc.h"
#include "registers/UnitVc.h"
#include "values/InvoiceKind.h"
#include "values/ItemKind.h"

#include <algorithm>

namespace {

// Programs without variants write "_" in place of a variant.
template <class Rows> void ClearMissingVariants(Rows rows) {
  for (auto &row : rows)
    if (row.Variant == "_") row.Variant.clear();
}

// ---- invoices -------------------------------------------------------------------------------------------------------

void ReadInvoice(InvoiceVc &invoice) {
  if (invoice.OKFlag > 1) invoice.OKFlag = 1;
  if (invoice.CurncyCode == "0,00") invoice.CurncyCode.clear(); // some older files have an exchange rate in this column
  if (invoice.CredInv == 0) invoice.CredInv = -1;
  if (restoringBackup && invoice.Total.isBlank()) SumTotals(invoice);
  ClearMissingVariants(RowsOf(invoice));
  // Without an order, the rows of the invoice cannot refer to rows of an order (`OrdRow`).
  if (invoice.OrderNr == -1 && !SourcesOf(invoice))
    for (InvoiceVc::Row &row : RowsOf(invoice))
      // In a backup, an `OrdRow` below -1 is kept: it marks a row that sums up several sales.
      if (row.RowKind == SalesRow::item && !(restoringBackup && row.OrdRow < -1)) row.OrdRow = -1;
}

// Files of older programs do not say whether an invoice updates the stock. In those programs, only invoices made from
// orders did.
bool TakeStockMark(InvoiceVc &invoice, void *, std::string_view, std::string_view text) {
  // If an imported file does not say whether the invoice updates the stock, this is decided here. For a single invoice
  // that another program sends, the company's settings decide.
  if (!text.empty() || !textImportRuns) return false;
  invoice.UpdStock = invoice.OrderNr != -1 && invoice.InvType != InvoiceKind::credit;
  return true;
}

// ---- orders ---------------------------------------------------------------------------------------------------------

void FillPrice(const OrderVc &order, OrderVc::Row &row) {
  const ItemPrice found = LookupItemPrice(row.ArtCode, row.Quant, TermsOf(order), row.Price, row.vRebate);
  if (!found.item) return;
  row.Price = ConvertPrice(found.price, VatOfPrice(order, found.vatCode), VatOfPrice(order, row.VATCode));
  row.vRebate = found.discount;
  if (row.Sum.isBlank()) row.Sum = PriceOf(row.Quant, row);
}

void ReadOrder(OrderVc &order) {
  ClearMissingVariants(RowsOf(order));
  for (OrderVc::Row &row : RowsOf(order)) {
    if (row.RowKind != SalesRow::item) continue;
    if (restoringBackup && !row.ArtCode.empty() && row.Price.isBlank()) FillPrice(order, row); // old files lack a price
    for (m4val *part : {&row.ShipQty, &row.ShipOKQty, &row.InvoicedQty})
      *part = part->isNegative() ? 0 : M4ValMin(*part, std::max(row.Quant, m4val()));
  }
  if (restoringBackup && order.Total.isBlank()) SumTotals(order);
}

// ---- items ----------------------------------------------------------------------------------------------------------

constexpr std::string_view secondPriceList = "2";

void StoreSecondPrice(const ItemVc &item, std::string_view account, const m4val &amount) {
  Record<PriceVc> price;
  price->PriceList = secondPriceList;
  price->ArtCode = item.Code;
  price->ArtName = item.Name;
  price->SalesAcc = account;
  price->Price = M4ValRound(amount, 2);
  if (!price->Price.isZero()) InsertOrUpdateRecord(PriceVc::number, price.buffer(), true);
}

// Items of older versions had a second price, which is stored in a price list of its own now.
bool TakeFromItem(ItemVc &item, void *, std::string_view column, std::string_view text) {
  static Str<10> account; // kept until the next column, which is the price
  if (column == "OldPLAcc") account = text;
  if (column == "OldPLPrice" && !text.empty() && textImportRuns) StoreSecondPrice(item, account, TextToM4Val(text));
  if (column == "OldRecipeMark" && text == "1") item.ItemType = ItemKind::madeOfComponents;
  return true;
}

// ---- receipts -------------------------------------------------------------------------------------------------------

// Receipts of older versions paid a single invoice, with three amounts on one line. Each amount becomes a row.
bool TakeFromOldReceipt(ReceiptVc &receipt, void *, std::string_view column, std::string_view text) {
  if (column == "PaidDate")
    for (const std::int16_t kind : {ReceiptRow::payment, ReceiptRow::discount, ReceiptRow::writeOff}) {
      ReceiptVc::Row row;
      row.RowKind = kind;
      row.PaidDate = text.empty() ? tLongDate() : TextToDate(text);
      row.DaysLate = -1;
      AddRow(receipt, row);
    }
  const auto rows = RowsOf(receipt);
  if (rows.size() != 3) return true;
  if (column == "Paid") rows[0].RecVal = TextToM4Val(text);
  if (column == "Discount") rows[1].RecVal = TextToM4Val(text);
  if (column == "WrittenOff") rows[2].RecVal = TextToM4Val(text);
  if (column == "DaysLate" && !text.empty()) rows[0].DaysLate = rows[2].DaysLate = TextToInt(text);
  for (ReceiptVc::Row &row : rows) {
    if (column == "InvNr") row.InvNr = text.empty() ? -1 : TextToInt(text);
    if (column == "CustCode") row.CustCode = text;
    if (column == "Spec") row.Spec = text;
  }
  return true;
}

void CompleteOldReceipt(ReceiptVc &receipt) {
  if (receipt.TransDate.empty() && !RowsOf(receipt).empty()) receipt.TransDate = RowsOf(receipt)[0].PaidDate;
  for (int row = static_cast<int>(RowsOf(receipt).size()); row-- > 0;)
    if (RowsOf(receipt)[row].RecVal.isZero()) RemoveRow(receipt, row);
  SumRows(receipt);
}

} // namespace

std::span<const RecordLayout> SalesLayouts() {
  static const RecordLayout layouts[] = {
      Layout<InvoiceVc>{
          .version = 1,
          .current = true,
          .header = "SerNr InvDate PayDate PrintFlag OKFlag PayDeal PayDays CashDiscPrc CashDiscDays PayText OrderNr "
                    "SalesKind IntRate StatDone InvType PriceList Objects - InclVAT ARAcc CreditMark "
                    "[CurncyCode ExchRate] TransDate ?UpdStock ReminderNr LastRemDate / "
                    "CustCode Addr0 Addr1 Addr2 Addr3 CustCat / "
                    "CustContact OurContact Comment SalesMan LangCode AltCustCode / "
                    "RoundOff NetSum VATFreeSum VATSum Total FrItem FrPrice FrCost FrVATCode Spare FrCostSum "
                    "ShipAddr0 ShipAddr1 ShipAddr2 ShipAddr3 VATNr DelTerms DelMode PRCode Location GrossSum FrAcc "
                    "VATCode OrdSelCode RefStr Phone Fax",
          .rows = {{3, "- - - - - OrdRow"},
                   {4, "ArtCode Quant Spec Price Sum vRebate SalesAcc Objects - VATCode OrdRow RowCost"},
                   {5, "Spec Sum SalesAcc VATCode"},
                   {0, "ArtCode Quant Spec Price Sum vRebate SalesAcc Objects OrdRow RowCost Margin FIFOCost VATCode "
                       "Recipe SerialNr PriceUnit Variant"}},
          .take = TakeStockMark,
          .complete = ReadInvoice,
      },
      Layout<OrderVc>{
          .version = 1,
          .current = true,
          .header = "SerNr OrdDate PayDeal SalesKind DelivState ShipFlag PrintFlag Objects Sign "
                    "DelAddr0 DelAddr1 DelAddr2 DelAddr3 / "
                    "CustCode Addr0 Addr1 Addr2 Addr3 CustCat DelMode InclVAT / "
                    "CustContact OurContact Comment SalesMan DelTerms CurncyCode ExchRate InvMark PlanDel LangCode "
                    "OrdSelCode - PriceList InvCustCode MarkFlag PrintFlag2 PRCode OpenFlag CustOrdNr / "
                    "DownPayInv DownPayDed RoundOff NetSum VATFreeSum VATSum Total Location VATCode DiscCode VATNr "
                    "Phone Fax ShipMark",
          .rows = {{0, "RowKind ArtCode Quant Spec Price Sum vRebate SalesAcc ShipQty ShipOKQty Objects InvoicedQty "
                       "RowCost Margin VATCode Recipe SerialNr PriceUnit Variant"}},
          .complete = ReadOrder,
      },
      Layout<ReceiptVc>{
          .version = 3,
          .current = true,
          .header = "SerNr Comment PayMode BankSum RecDate OKFlag Spare - TransDate CurncyCode ExchRate BankFee CurSum",
          .rows = {{1, "RowOff InvNr CustCode PaidDate Spec RecVal DaysLate"},
                   {5, "RowOff InvNr CustCode Spec RecVal"},
                   {6, "RowOff InvNr CustCode Spec RecVal"},
                   {0, "RowOff"}},
      },
      Layout<ReceiptVc>{
          .version = 2,
          .header =
              "SerNr Comment ?PaidDate PayMode - RecDate ?InvNr ?Paid ?WrittenOff ?Discount OKFlag - - ?DaysLate - "
              "?CustCode ?Spec - - - - - - - - TransDate",
          .take = TakeFromOldReceipt,
          .complete = CompleteOldReceipt,
      },
      Layout<QTVc>{.version = 3, .current = true},
      Layout<CashInVc>{.version = 1, .current = true},
      Layout<CashOutVc>{.version = 1, .current = true},
      Layout<ShipVc>{
          .version = 1, .current = true, .complete = [](ShipVc &delivery) { ClearMissingVariants(RowsOf(delivery)); }},

      // ---- written by older versions
      Layout<CustVc>{
          .version = 1,
          .header = "Code Name Contact WarnText / Addr1 Addr2 Addr3 InvCustCode / ShipAddr1 ShipAddr2 ShipAddr3 / "
                    "Phone Fax CustCat Objects PayDeal SalesKind OnAccount SearchKey InterestFlag=1 VATNr CurncyCode "
                    "Spare1 RemindFlag=1 LangCode SalesMan Spare2 PriceList CreditLimit DelTerms DelMode",
      },
      Layout<ItemVc>{
          .version = 1,
          .header = "Code Name Unit MinLevel Objects SalesAcc Price ItemType Group ?OldPLAcc ?OldPLPrice CostPrice "
                    "InvCode ExtraCost - - SerialMode Location Weight Volume Text1 DepCode MarkupPct Recipe CommPct "
                    "PriceQty",
          .take = TakeFromItem,
      },
      Layout<ItemVc>{.version = 2, .current = true, .take = TakeFromItem},
      Layout<QTVc>{
          .version = 1,
          .header = "SerNr TransDate PayDeal SalesKind Objects PlanDel DelAddr0 DelAddr1 DelAddr2 DelAddr3 / "
                    "CustCode Addr0 Addr1 Addr2 Addr3 CustCat DelMode InclVAT / "
                    "CustContact OurContact Comment SalesMan DelTerms CurncyCode ExchRate LangCode DepCode PriceList "
                    "InvCustCode PRCode MarkFlag Spare1 Spare2 ValidDate Sign DiscCode / "
                    "RoundOff NetSum VATFreeSum VATSum Total SelCode InquiryNr Phone Fax",
          .rows = {{1, "ArtCode Quant Spec Price Sum vRebate SalesAcc Objects RowCost Margin VATCode - - - - Unit - - "
                       "SerialNr PriceUnit Variant"},
                   {0, ""}},
      },
      Layout<QTVc>{
          .version = 2,
          .header = "SerNr TransDate PayDeal SalesKind Objects PlanDel DelAddr0 DelAddr1 DelAddr2 DelAddr3 "
                    "CustCode Addr0 Addr1 Addr2 Addr3 CustCat DelMode InclVAT "
                    "CustContact OurContact Comment SalesMan DelTerms CurncyCode ExchRate LangCode DepCode PriceList "
                    "InvCustCode PRCode MarkFlag Spare1 Spare2 ValidDate Sign DiscCode "
                    "RoundOff NetSum VATFreeSum VATSum Total SelCode InquiryNr Phone Fax",
          .rows = {{1, "ArtCode Quant Spec Price Sum vRebate SalesAcc Objects RowCost Margin VATCode Unit SerialNr "
                       "PriceUnit Variant"},
                   {0, ""}},
      },
      Layout<PayTermsVc>{.version = 1, .header = "TermKind TermCode TermDays TermDiscPrc TermDiscDays Name"},
      Layout<DelTermsVc>{.version = 1, .header = "Code Name"},
      Layout<DelModeVc>{.version = 1, .header = "Code Name"},
      Layout<UnitVc>{.version = 1, .header = "Code Name"},
  };
  return layouts;
}

#include "modules/stock/itemstatus.h"

#include "classes/system.h"
#include "ledger/typing/businesscalls.h"
#include "registers/RcVc.h"
#include "windows/records/fields.h"

void FillItemStatusWindow(const ItemInRow &row) {
  const Window window = FindWindowOfClass(ArtStatIClass);
  if (!window) return;
  CommitFieldEdit(window);
  const ItemAmounts amounts = row.item.empty() ? ItemAmounts() : GetItemAmounts(row.item, row.location, row.recipe);
  const m4val available = amounts.inStock.isBlank() ? m4val::blank() : amounts.inStock - amounts.reserved;
  RcVc &shown = Shown<RcVc>(window);
  shown.SelText1 = row.item;
  shown.SelText2 = Field2Str(&amounts.inStock, ftDec3);
  shown.SelText3 = Field2Str(&amounts.reserved, ftDec3);
  shown.SelCode1 = Field2Str(&available, ftDec3);
  shown.SelCode2 = Field2Str(&amounts.onPurchase, ftDec3);
  shown.SelText5 = M4ValToText(M4ValRound(row.margin, 0), 0);
  shown.SelText4 = M4ValToText(M4ValRound(row.marginPercent, 2), 2);
  InvalidateWindowRecord(window);
}

// Report 73: what went into the stock and out of it, by quantity or by value. Report 84: the same by serial number.
#include "texts/ItemTransactions.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/stockvalue.h"
#include "reports/links.h"
#include "reports/stock/door.h"
#include "reports/stock/history.h"
#include "reports/stock/items.h"
#include "texts/ItemReports.h"
#include "texts/SerialNumberHistory.h"
#include "texts/StockList.h"
#include "values/ItemKind.h"

using namespace texts::ItemTransactions;

namespace {

// Shows how the stock of the selected items changed in a period, as one line per item, entry by
// entry, or by serial number. ForAskedItems chooses the items and ForEntries the entries of the
// stock queue, while the opening stock is looked up for the day before the period. PrintSummary
// and PrintEntries compare the user's layout with these three constants to show quantities, values
// at cost or values at sales prices, so their order must match the stored setting. The history by
// serial number takes its moves from ForSerialMoves instead of the queue.
enum Figures { quantities, costs, salesPrices };

// Each option switches one kind of source document on or off. Entries from a register that is not
// named here all depend on Opt5, so a new kind of source would appear under that option.
bool IsSourceAsked(int source, const RcVc &spec) {
  switch (source) {
  case InvoiceVc::number: return spec.Opt2;
  case ShipVc::number: return spec.Opt3;
  case GoodsInVc::number: return spec.Opt4;
  case ProdVc::number: return spec.Opt6;
  case StockOutVc::number: return spec.Opt7;
  default: return spec.Opt5;
  }
}

// Calls `take` for the entries in the stock queue (`FifoVc`) that changed the stock. If a delivery has already moved
// the goods, the entry of the invoice is skipped (`StockFlag` is 0).
void ForEntries(const ItemVc &item, const RcVc &spec, const std::function<void(const FifoVc &)> &take) {
  // Entries without a quantity are skipped. PrintEntries relies on this, because it divides by the
  // quantity to get the unit price.
  for (auto &entry : Walk<FifoVc>(item.Code).within(spec.sStartDate, spec.sEndDate).breakable())
    if (entry->StockFlag && !entry->Qty.isZero() && IsAsked(entry->Location, spec.SelRange2) &&
        IsSourceAsked(entry->SourceReg, spec))
      take(*entry);
}

// Uses the same location as ForEntries, so that the opening stock, the changes and the closing
// stock are about the same goods.
StockValue StockOn(const tLongDate &day, const ItemVc &item, const RcVc &spec) {
  return ValueOfStock(item.Code, {.location = spec.SelRange2.view(), .day = day});
}
StockValue OpeningStock(const ItemVc &item, const RcVc &spec) {
  // The entries of the first day are among the changes, so the opening stock is that of the day
  // before: for a period from 1 March, the last day of February. Without a start date the changes
  // go back to the first entry, and nothing comes before them.
  return spec.sStartDate.empty() ? StockValue() : StockOn(DateAddDays(spec.sStartDate, -1), item, spec);
}

void ForAskedItems(const RcVc &spec, bool stockedOnly, const std::function<void(const ItemVc &)> &take) {
  // If item groups were selected, the items are sorted by group, but these reports print no group
  // headings.
  ForItems(ItemsAskedFor(spec, !spec.SelText3.empty()), [&](Record<ItemVc> &item) {
    if (!stockedOnly || item->ItemType == ItemKind::stocked) take(*item);
  });
}

void HeadItem(Report &report, const ItemVc &item) {
  report.keepTogether(6);
  report.line().at(0, item.Code, LinkOf(item)).between(100, 480, item.Name);
  report.rule();
  // The caller must call endsHere after the last line of the item.
  report.goesOn(item.Code.str() + "  " + item.Name.str());
}

// The closing value is calculated from the stock on the last day. It can differ from the opening value plus the
// changes, for example if goods were sold before they were received.
void PrintSummary(Report &report, const RcVc &spec) {
  const bool inValues = spec.RepVariant != quantities;
  const FieldType type = inValues ? ftAmount : ftDec3;
  Table table(report, {col::Text(Item, 0), col::Name(texts::ItemReports::Name, 75, 200), col::Sum(Opening, 264, type),
                       col::Sum(In, 336, type), col::Sum(Out, 408, type), col::Sum(Closing, 480, type)});
  table.headings();
  EntryValues values(spec.RepVariant == salesPrices);
  ForAskedItems(spec, spec.Opt12, [&](const ItemVc &item) {
    const StockValue opening = OpeningStock(item, spec);
    // Blank rather than zero, so that an item without entries can be told from one whose entries
    // add up to zero.
    m4val in = m4val::blank(), out = m4val::blank();
    ForEntries(item, spec, [&](const FifoVc &entry) {
      const m4val figure = inValues ? values.of(entry).value : entry.Qty;
      // The sign of the quantity decides the column, also for values. What went out is subtracted
      // and so becomes positive: entries of 10 and -4 give 10 in and 4 out.
      entry.Qty < 0 ? out -= figure : in += figure;
    });
    // Leaves out items that had no stock at the start and did not change.
    if (in.isBlank() && out.isBlank() && opening.quantity.isZero()) return;
    // Quantities need no second lookup: an opening stock of 5 with 10 in and 4 out closes at 11.
    const m4val closing = inValues ? StockOn(spec.sEndDate, item, spec).value : opening.quantity + in - out;
    table.line({{item.Code, LinkOf(item)}, item.Name, inValues ? opening.value : opening.quantity, in, out, closing});
  });
  table.total();
}

// Lists each change of the stock. If the user chose sales prices, it shows no opening stock and does not add up the
// quantities.
void PrintEntries(Report &report, const RcVc &spec) {
  const bool inValues = spec.RepVariant != quantities, withOpening = spec.RepVariant != salesPrices;
  // With values, the quantity moves to the left to make room for the unit price and the total.
  const int quantityPlace = inValues ? 350 : 410;
  // All lines pass eight cells in this order, including those of columns that are not shown in the
  // chosen layout.
  Table table(report,
              {col::Text(Date, 0), col::Text(Type, 62), col::Text(No, 180), col::Text(Location, 245),
               withOpening ? col::Sum(Quantity, quantityPlace, ftDec3) : col::Figure(Quantity, quantityPlace, ftDec3),
               col::Figure(Stock, 480, ftDec3).only(!inValues), col::Figure(UnitPrice, 412, ftDec5).only(inValues),
               col::Sum(Total, 480).only(inValues)});
  table.headings();
  EntryValues values(spec.RepVariant == salesPrices);
  ForAskedItems(spec, spec.Opt12, [&](const ItemVc &item) {
    std::optional<m4val> stock; // running quantity, set by the first entry
    ForEntries(item, spec, [&](const FifoVc &entry) {
      // The heading waits for the first entry, so an item without entries is not printed, even if
      // it is in stock.
      if (!stock) {
        HeadItem(report, item);
        const StockValue opening = OpeningStock(item, spec);
        // The running stock starts from the opening stock even if no opening line is printed.
        stock = opening.quantity;
        if (withOpening)
          table.line({{}, GetLangText(Opening), {}, spec.SelRange2, *stock, *stock, opening.unitCost(), opening.value});
      }
      *stock += entry.Qty;
      const auto [value, isComponent, order] = values.of(entry);
      const std::string type =
          GetLangText(SourceText(entry.SourceReg)).str() + (isComponent ? " / " + GetLangText(Component).str() : "");
      std::string number = std::to_string(entry.SourceNr);
      // The value -1 means that there is no order. Otherwise it follows the document: number 1001
      // with order 55 becomes 1001/55.
      if (order != -1) number += '/' + std::to_string(order);
      // Dividing by the signed quantity gives a positive unit price for goods that went out: -30 /
      // -3 is 10. A blank value is not divided and stays blank.
      table.line({entry.TransDate, type, number, entry.Location, entry.Qty, *stock,
                  value.isBlank() ? value : value / entry.Qty, value});
    });
    if (!stock) return;
    // The opening line is part of the sum, so the sum is the closing stock: 5 + 10 - 4 = 11.
    // Without an opening line it is only the total of the changes.
    table.subtotal(withOpening ? Closing : Total);
    report.endsHere();
    report.line(10);
  });
}

} // namespace

void ItemTransactions(const RcVc &spec) {
  const bool eachEntry = spec.Opt10;
  Report report(Title);
  eachEntry ? PrintEntries(report, spec) : PrintSummary(report, spec);
}

void SerialNumberHistory(const RcVc &spec) {
  const std::string_view number = spec.SelText2, location = spec.SelRange2;
  Report report(texts::SerialNumberHistory::Title);
  Table table(report, {col::Text(Date, 0), col::Text(Type, 70), col::Text(No, 170), col::Text(Location, 230),
                       col::Text(texts::StockList::SerialNo, 300), col::Figure(Quantity, 480, ftDec3)});
  table.headings();
  ForAskedItems(spec, true, [&](const ItemVc &item) {
    if (!item.SerialMode) return;
    // Printed before the moves are looked up, so an item without matching moves shows its heading
    // alone.
    HeadItem(report, item);
    ForSerialMoves(item.Code, spec.sStartDate, spec.sEndDate, [&](const SerialHistVc &entry, const m4val &quantity) {
      if (IsAsked(entry.SerialNr, number) && IsAsked(entry.Location, location))
        table.line({entry.TransDate, GetLangText(SourceText(entry.SourceReg)), entry.SourceNr, entry.Location,
                    entry.SerialNr, quantity});
    });
    report.endsHere();
    report.line(10);
  });
}

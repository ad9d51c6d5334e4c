// Windows in which the user picks a value, such as a contact or a serial number. The choices depend on the record that
// he is editing.
#include "classes/system.h"
#include "core/trimmed.h"
#include "ledger/door.h"
#include "ledger/records/documentkinds.h"
#include "ledger/stock/goods.h"
#include "ledger/typing/picklists.h"
#include "registers/ActivityVc.h"
#include "registers/BatchTextVc.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"
#include "registers/QTVc.h"
#include "registers/ShipVc.h"
#include "windows/lists/choices.h"

namespace {

void Fill(Window window, PickKind kind, const PickFilter &filter, std::size_t codeWidth) {
  std::vector<Choice> choices;
  for (const str255 &line : PickList(kind, filter)) {
    const std::size_t width = std::min(codeWidth, line.size());
    choices.push_back(
        {std::string(Trimmed(line.view().substr(0, width))), std::string(Trimmed(line.view().substr(width)))});
  }
  FillChoices(window, choices);
}

void FillSeries(Window window, WithoutRecord &) {
  constexpr std::size_t digits = 9;
  const Window owner = WindowOwner(window);
  const Register number = WindowRegister(owner);
  const tLongDate date = number ? GetRecordDate(number, WindowRecordBuffer(owner)) : tLongDate();
  Fill(window, PickKind::numberSeries, {.number = number, .date = date.empty() ? Today() : date}, digits);
}

Str<20> CustomerOf(Window window) {
  switch (WindowRegister(window)) {
  case CustVc::number: return Shown<CustVc>(window).Code;
  case ActivityVc::number: return Shown<ActivityVc>(window).CustCode;
  case InvoiceVc::number: return Shown<InvoiceVc>(window).CustCode;
  case OrderVc::number: return Shown<OrderVc>(window).CustCode;
  case QTVc::number: return Shown<QTVc>(window).CustCode;
  case ProjectVc::number: return Shown<ProjectVc>(window).CustCode;
  default: return {};
  }
}

void FillContacts(Window window, WithoutRecord &) {
  Fill(window, PickKind::contacts, {.code = CustomerOf(WindowOwner(window))}, ContactWidth);
}

template <class T> PickFilter ItemOfRow(Window window, Str<20> T::Row::*item, Str<10> T::*location) {
  const T &document = Shown<T>(window);
  const int current = WindowCurrentRow(window);
  if (current < 0 || current >= std::ssize(RowsOf(document))) return {};
  const auto &row = RowsOf(document)[current];
  if constexpr (requires { row.Location; })
    if (!row.Location.empty()) return {.code = row.*item, .location = row.Location};
  return {.code = row.*item, .location = document.*location};
}

PickFilter ItemOf(Window window) {
  switch (WindowRegister(window)) {
  case InvoiceVc::number: return ItemOfRow(window, &InvoiceVc::Row::ArtCode, &InvoiceVc::Location);
  case OrderVc::number: return ItemOfRow(window, &OrderVc::Row::ArtCode, &OrderVc::Location);
  case ShipVc::number: return ItemOfRow(window, &ShipVc::Row::ItemCode, &ShipVc::Location);
  case GoodsInVc::number: return ItemOfRow(window, &GoodsInVc::Row::ItemCode, &GoodsInVc::Location);
  case ProdVc::number: return ItemOfRow(window, &ProdVc::Row::ItemCode, &ProdVc::Location);
  case StockMovVc::number: return ItemOfRow(window, &StockMovVc::Row::ItemCode, &StockMovVc::FrLocation);
  case StockOutVc::number: return ItemOfRow(window, &StockOutVc::Row::ItemCode, &StockOutVc::Location);
  case BatchTextVc::number: return {.code = Shown<BatchTextVc>(window).ArtCode};
  default: return {};
  }
}

void FillSerialNumbers(Window window, WithoutRecord &) {
  Fill(window, PickKind::serialNumbers, ItemOf(WindowOwner(window)), SerialNumberWidth);
}

} // namespace

std::span<const WindowRules> PickWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<WithoutRecord>{.windowClass = SeriesPickClass, .afterOpen = FillSeries},
      WindowRulesFor<WithoutRecord>{.windowClass = ContactPickClass, .afterOpen = FillContacts},
      WindowRulesFor<WithoutRecord>{.windowClass = SerialPickClass, .afterOpen = FillSerialNumbers},
  };
  return rules;
}

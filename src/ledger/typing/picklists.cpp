#include "ledger/typing/picklists.h"

#include "blocks/VATCodesBlock.h"
#include "classes/system.h"
#include "database/network/sessions.h"
#include "ledger/door.h"
#include "ledger/records/numbers.h"
#include "registers/ContactVc.h"
#include "registers/CustVc.h"
#include "registers/SerialStatusVc.h"
#include "windows/lists/choices.h"

namespace {

using Lines = std::vector<str255>;

// Makes a line with two columns. `first` is cut off or filled up to `width` characters.
str255 Columns(std::string_view first, std::size_t width, std::string_view second) {
  std::string line(first);
  line.resize(width, ' ');
  return line.append(second);
}

Lines Series(Register number, const tLongDate &date) {
  Lines lines;
  for (const NumberSeries &series : NumberSeriesOf(number)) {
    if (!DateInRange(date, series.ValidFrom, series.ValidTo)) continue;
    const std::int32_t next = NextFreeNumberInRange(number, series.From, series.To, date);
    if (next != -1) lines.push_back(std::to_string(next) + std::string(8, ' ') + series.SeriesText.str());
  }
  return lines;
}

Lines Contacts(const Str<20> &code) {
  const auto customer = Find<CustVc>(code);
  if (!customer) return {};
  Lines lines = {Columns(customer->Name, ContactWidth, {})};
  for (auto &contact : Walk<ContactVc>(code)) lines.push_back(Columns(contact->Contact, ContactWidth, contact->Title));
  return lines;
}

Lines SerialNumbers(const Str<20> &item) {
  constexpr std::size_t quantityColumn = 42;
  Lines lines;
  for (auto &status : Walk<SerialStatusVc>(item)) {
    if (status->SerialQty.isZero()) continue;
    const str255 line = Columns(status->SerialNo, SerialNumberWidth, status->SerialLocation);
    lines.push_back(status->SerialQty == 1 ? line
                                           : Columns(line, quantityColumn, Field2Str(&status->SerialQty, ftDec3)));
  }
  return lines;
}

// The codes that the settings have for a pick list. `windowClass` is the number of the window that shows the list. With
// a `width`, each line also has the name, in a second column.
Lines FromSettings(int windowClass, std::size_t width = 0) {
  Lines lines;
  for (const Choice &choice : ChoicesInSettings(windowClass).value_or(std::vector<Choice>()))
    lines.push_back(width ? Columns(choice.code, width, choice.name) : str255(choice.code));
  return lines;
}

Lines VatCodes() {
  Lines lines;
  for (const VATCodesBlock &code : SettingsRows<VATCodesBlock>())
    lines.push_back(code.VATCode.str() + "   " + code.VATText.str());
  return lines;
}

Lines Sessions() {
  Lines lines;
  for (const SessionPointer &session : AllSessions()) lines.push_back(SessionListLine(*session));
  return lines;
}

Lines LinesOf(PickKind kind, const PickFilter &filter) {
  switch (kind) {
  case PickKind::numberSeries: return Series(filter.number, filter.date);
  case PickKind::contacts: return Contacts(filter.code);
  case PickKind::serialNumbers: return SerialNumbers(filter.code);
  case PickKind::sessions: return Sessions();
  case PickKind::vatCodes: return VatCodes();
  case PickKind::paymentModes:
  case PickKind::supplierPaymentModes: return FromSettings(PayModePickClass, 5);
  case PickKind::currencies: return FromSettings(CurrencyPickClass, 7);
  case PickKind::languages: return FromSettings(LanguagePickClass, 7);
  case PickKind::assetClasses: return FromSettings(AssetClassPickClass, 7);
  case PickKind::quotationClasses: return FromSettings(QuoteClassPickClass, 8);
  case PickKind::contractClasses: return FromSettings(ContractClassPickClass, 8);
  case PickKind::projectClasses: return FromSettings(ProjectClassPickClass, 8);
  case PickKind::printers: return FromSettings(PrinterPickClass);
  case PickKind::periods: return FromSettings(PerSClass);
  default: return {};
  }
}

struct PickRequest {
  static constexpr auto code = RequestCode::pickList;
  std::int16_t kind = 0;
  PickFilter filter;
  Lines lines;

  void body(auto &wire) {
    wire(kind);
    PickKind(kind) == PickKind::numberSeries ? wire(filter.number, filter.date) : wire(filter.code, filter.location);
  }
  void reply(auto &wire) {
    for (std::size_t i = 0;; i++) {
      bool more = i < lines.size();
      wire(more);
      if (!more) return;
      wire(i < lines.size() ? lines[i] : lines.emplace_back());
    }
  }
  void serve() { lines = LinesOf(PickKind(kind), filter); }
};

} // namespace

std::vector<str255> PickList(PickKind kind, const PickFilter &filter) {
  return Performed(PickRequest{static_cast<std::int16_t>(kind), filter}).lines;
}

std::span<const Request> PickListRequests() {
  static constexpr Request requests[] = {RequestOf<PickRequest>};
  return requests;
}

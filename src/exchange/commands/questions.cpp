#include "exchange/commands/questions.h"

#include "definitions/fieldtypes.h"
#include "ledger/stock/shippable.h"
#include "modules/sales/documentdata.h"
#include "output/textfile.h"
#include "output/value.h"
#include "registers/OrderVc.h"

namespace {

constexpr int mostItems = 10000; // a question with more items is answered only for the first ones

Str<20> NextCode(ImportReader &request) {
  Str<20> code;
  Str2Field(&code, ftCode, code.capacity, request.field());
  return code;
}
m4val NextAmount(ImportReader &request) {
  m4val amount;
  Str2Field(&amount, ftAmount, 0, request.field());
  return amount;
}

// Joins the fields of an answer. Unlike the lines of records, answers have no TAB after their last field.
std::string Joined(std::initializer_list<FieldValue> fields) {
  std::string line;
  for (const FieldValue &field : fields) line.append(CutAtControlChar(field.shown())) += '\t';
  line.pop_back();
  return line;
}

std::optional<std::string> ShippableStatus(ImportReader &request) {
  ShippableQuantities shippable;
  std::string lines;
  for (int count = 0; count < mostItems && request.nextLine(); count++) {
    const Str<20> item = NextCode(request);
    if (item.empty() || PollUserBreak()) break;
    lines += Joined({item, shippable.next(item, NextAmount(request))}) + '\r';
  }
  return lines;
}

// The price and discount that an item would have if the customer ordered it today. The answer has the columns of an
// invoice row, but only those that have to do with the price are filled in.
std::optional<std::string> ItemPriceAndDiscount(ImportReader &request) {
  request.nextLine();
  const Str<20> item = NextCode(request);
  const auto customer = Find<CustVc>(NextCode(request));
  const m4val quantity = NextAmount(request);
  if (!customer) return {};
  auto order = NewRecord<OrderVc>();
  TakeCustomer(*customer, *order);
  const ItemPrice found = LookupItemPrice(item, quantity, TermsOf(*order));
  if (!found.item) return {};
  const m4val zero;
  return Joined({"0", item, quantity, found.price, zero, found.discount, found.salesAccount, zero, zero, zero, "",
                 found.cost, zero, found.text, VatCodeIn(*order, found.vatCode), "", "", zero, ""});
}

} // namespace

std::optional<std::string> AnswerQuestion(std::string_view name, ImportReader &request) {
  const str255 capitals = UpcasePStr(name);
  if (capitals == "SHIPABLESTATUS") return ShippableStatus(request);
  if (capitals == "GETITEMPRICEDISC") return ItemPriceAndDiscount(request);
  return {};
}

#include "network/samples.h"

#include "blocks/CompanyBlock.h"
#include "blocks/LanguagesBlock.h"
#include "definitions/layouts.h"
#include "ledger/money/prices.h"
#include "ledger/typing/businesscalls.h"
#include "ledger/typing/picklists.h"
#include "modules/sales/credit.h"
#include "network/peer.h"
#include "registers/InvoiceVc.h"
#include "registers/ReceiptVc.h"
#include "registers/UnitVc.h"
#include "registers/UserVc.h"
#include "windows/lists/listrows.h"

namespace {

const std::string yes = I16(1), no = I16(0), nowhere = I16(0) + I16(0) + I16(0);
const std::string blank = Raw(m4val::blank());

template <class T> Record<T> Nth(int n, std::string_view key = {}) {
  Record<T> record;
  ReadNthRecordByKey(T::number, key, n, record.buffer(), &record.id);
  return record;
}

void AddReads(std::vector<SampleRequest> &all) {
  const std::string invoices = I16(5), key = Text("SerNr");
  const auto first = Nth<InvoiceVc>(1), second = Nth<InvoiceVc>(2), third = Nth<InvoiceVc>(3);
  const std::string wanted = Image(InvoiceVc{.SerNr = second->SerNr}), missing = Image(InvoiceVc{.SerNr = 1});
  const std::string found = yes + I32(2) + I32(second.id) + Image(second), whole = I16(0) + yes;
  const int count = CountRecords(InvoiceVc::number);
  InvoiceVc withoutRows = *second;
  withoutRows.*InvoiceVc::rowsField = {};
  std::string lastRow = yes + I32(first.id);
  const auto rows = ReadListRows({348, "SerNr"}, 1, 1);
  for (const std::string &text : rows[0].texts) lastRow += Text(text);
  all.insert(all.end(), {
                            {0, "", I32(3233)},
                            {1, I16(129), Bytes(Raw(Settings<CompanyBlock>()))},
                            {2, invoices + I32(2) + key, yes + I32(second.id) + Image(second)},
                            {2, invoices + I32(count + 1) + key, no + I32(-1) + Image(InvoiceVc{})},
                            {4, invoices + wanted, yes},
                            {6, invoices + I32(second.id) + wanted + key, I32(first.id) + Image(first)},
                            {7, invoices + I32(second.id) + wanted + Text(""), I32(third.id) + Image(third)},
                            {16, invoices + whole + wanted, found},
                            {16, invoices + whole + missing, no + I32(1) + I32(-1) + Image(InvoiceVc{})},
                            {18, invoices + I32(count - 1) + key + yes, yes + I32(second.id) + Image(withoutRows)},
                            {23, invoices + I32(second.id) + I16(0) + no, yes + Image(second)},
                            {24, invoices + I32(count) + I16(2) + I16(348) + key + yes, lastRow + no},
                            {24, invoices + I32(0) + I16(2) + I16(348) + key + no, no + lastRow},
                            {37, invoices + key + whole + wanted, found},
                            {38, invoices + key + whole + wanted, found},
                            {39, invoices + whole + wanted, found},
                            {39, invoices + whole + missing, no + I32(1) + I32(-1) + missing},
                            {42, invoices + key, I32(count)},
                            {7303, no + invoices, I32(MarkOf(LayoutText(LayoutOf(DescribeRecord(InvoiceVc::number)))))},
                            {7303, yes + invoices, I32(0)},
                            {59, I32(0) + I32(0), I32(1 << 20) + I32(D4FileSize() / 1024)},
                            {8, invoices + I32(second.id), yes + Image(second)},
                            {8, invoices + I32(second.id), no + Image(InvoiceVc{})},
                            {19, invoices + I32(second.id) + I16(2), Image(second)},
                            {8, invoices + I32(second.id), yes + Image(second)},
                            {28, invoices + I32(second.id)},
                        });
}

void AddQuestions(std::vector<SampleRequest> &all) {
  const ItemPrice tent = LookupItemPrice("TENT3", 2, {}, 100, 5);
  const ItemAmounts amounts = GetItemAmounts("TENT3", "", "");
  const CustomerCredit credit = GetCustomerCredit("1001");
  const std::string none = Text(""), invoice = Image(Nth<InvoiceVc>(1));
  std::string vatCodes;
  for (const str255 &line : PickList(PickKind::vatCodes, {})) vatCodes += yes + Text(line);
  all.insert(all.end(), {
                            {34, I16(14) + none + none, vatCodes + no},
                            {34, I16(0) + I16(0) + I16(2026) + I16(1) + I16(31), no},
                            {35,
                             I16(1) + Text("TENT3") + Raw(m4val(2)) + none + blank + none + none + none + none +
                                 I16(0) + Raw(m4val(100)) + Raw(m4val(5)),
                             yes + Image(tent.item) + Raw(tent.price) + Text(tent.text) + Raw(m4val(5)) +
                                 Text(tent.vatCode) + Text(tent.salesAccount) + Raw(tent.cost) + no},
                            {35, I16(2) + Text("TENT3") + none + none,
                             yes + Raw(amounts.inStock) + Raw(amounts.reserved) + Raw(amounts.onPurchase)},
                            {35, I16(3) + Image(ShipVc{}), Image(ShipVc{})},
                            {35, I16(4) + Image(CustVc{.Code = "1001"}),
                             Image(credit.customer) + Raw(credit.limit) + Raw(credit.balance)},
                            {35, I16(5) + Text("XXX") + I16(2026) + I16(1) + I16(31), Raw(m4val(100))},
                            {35, I16(6) + Text("DEMO"), Text(Find<UserVc>("DEMO")->UserName)},
                            {35, I16(7) + I16(5) + invoice + I16(0), invoice + blank},
                            {35, I16(7) + I16(-1) + I16(-1) + I16(0), blank},
                            {30, I16(10) + I16(5) + Image(ReceiptVc{}), Image(ReceiptVc{}) + I32(-1)},
                        });
}

void AddStores(std::vector<SampleRequest> &all) {
  const std::string units = I16(UnitVc::number), languages = I16(LanguagesBlock::number);
  const auto first = Nth<UnitVc>(1), second = Nth<UnitVc>(2);
  const std::string id = I32(first.id), settings = Bytes(Raw(LanguagesBlock{"NO"}));
  const std::string changed = Image(UnitVc{first->Code, "Odd"}, Raw(UnitVc::Row{"NO", "Ulik"}));
  all.insert(all.end(), {
                            {13, units, Image(UnitVc{})},
                            {14, units + changed, changed},
                            {3, units + changed, I32(0) + I16(1) + nowhere + changed}, // refused: this unit exists
                            {9, units + id + changed, I16(0) + nowhere + id + changed + Image(first)},
                            {44, units + id + yes + Image(first), nowhere + id + Image(first)},
                            {3, units + Image(UnitVc{"ZZ"}), std::nullopt},
                            {26, languages, yes},
                            {26, languages, no},
                            {29, languages},
                            {33, languages + I16(0) + settings, I16(0) + nowhere},
                            {10, languages + settings, I16(0) + nowhere},
                            {1, languages, settings},
                            // The id is that of another unit.
                            {5, units + I32(second.id) + Image(first), I32(second.id) + Image(first)},
                        });
}

void AddJobs(std::vector<SampleRequest> &all) {
  const std::string spec = Bytes(Raw(RcVc{.Media = 6, .rn = 15}));
  all.insert(all.end(), {
                            {11, I16(5) + I16(18) + I32(4) + I32(Nth<InvoiceVc>(1).id)},
                            {12, Text("") + spec},
                            {43, Text("") + spec},
                            {22, I16(999) + spec},
                            {31, Bytes(Raw(RcVc{.rn = 999})), Text("") + I16(0) + I32(0)},
                            {52, spec, I16(0) + I32(0)},
                            {56, spec, I16(0) + I32(0)},
                            {45, Text("DEMO.TXT")},
                            {46, I32(0) + Bytes("odd")},
                            {47, I32(0)},
                        });
}

} // namespace

std::vector<SampleRequest> SampleRequests() {
  std::vector<SampleRequest> all;
  AddReads(all);
  AddQuestions(all);
  AddStores(all);
  AddJobs(all);
  all.insert(all.end(), {
                            {36, ""},
                            {40, ""},
                            {41, ""},
                            {48, I32(9999)},
                            {25, I32(9999)},
                            {32, Text("demo") + Text("demo"), Text("DEMO") + yes + Image(AccessVc{})},
                            {15, Text("10.0.0.7") + I16(1), std::nullopt},
                        });
  return all;
}

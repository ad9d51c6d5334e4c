// Every call that a window can make has to give a client the same answer as a program that has the database file open.
#include "blocks/LanguagesBlock.h"
#include "database/engine/engine.h"
#include "database/records/rules.h"
#include "definitions/passwords.h"
#include "ledger/money/amounts.h"
#include "ledger/money/prices.h"
#include "ledger/typing/businesscalls.h"
#include "ledger/typing/picklists.h"
#include "modules/sales/credit.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/QTVc.h"
#include "registers/UnitVc.h"
#include "support/journey.h"
#include "windows/lists/listrows.h"
#include "windows/needs.h"

#include <gmock/gmock.h>

namespace {

// Makes every call that reads, and collects the answers, one in each line.
class Answers {
public:
  Answers() {
    for (Register number = 1; number <= LastRegister; number++)
      for (const KeyDesc &key : DescribeRecord(number).keys) read(number, key.name);
    for (const NamedEntry &entry : TheLanguage().registers) list(entry.number);
    ask();
  }

  std::vector<std::string> lines;

private:
  template <class... Values> void note(const Values &...values) {
    lines.push_back(subject_ + ((" " + testing::PrintToString(values)) + ...));
  }
  static std::size_t digest(Register number, const void *record) {
    const OwnedHandle image(D4RecordImage(number, record));
    HidePasswords(number, M4HandleData(image.get())); // a client never gets passwords
    return std::hash<std::string_view>()(
        {HandleItems<char>(image.get()).data(), HandleItems<char>(image.get()).size()});
  }

  void read(Register number, const std::string &key) {
    subject_ = DescribeRecord(number).variable + " by " + key;
    const RecordBuffer buffer(number);
    void *record = buffer.get();
    Found place;
    const auto got = [&](bool found) { note(found, place.id, place.position, digest(number, record)); };
    const int count = CountRecordsByKey(number, key);
    got(ReadNthRecordByKey(number, key, (count + 1) / 2, record, &place.id));
    if (count == 0) return;
    got(ReadNthRecordByKey(number, key, count + 1, record));
    got(RecordExists(number, record, &place.id));
    got(FindRecordBackByKey(number, key, record, 1, false, &place));
    ResetRecordRows(number, record);
    got(FindRecordByKey(number, key, record, 1, true, &place));
    got((NextRecordFrom(number, record, place.id, key), true));
    got((PrevRecordFrom(number, record, place.id, key), true));
    got(ReadNthRecordFromEnd(number, key, 1, record, &place.id, true));
    if (!DescribeRecord(number).simple) got(ReadRecordById(number, place.id, record));
  }

  void list(int windowClass) {
    subject_ = "list " + std::to_string(windowClass);
    const std::string key(MainKeyName(GetWindowDef(windowClass).record));
    for (const ListRow &row : ReadListRows({windowClass, key, true}, 2, 5)) note(row.id, row.texts);
  }

  void ask() {
    subject_ = "question";
    for (const char *item : {"TENT3", "NONE"}) {
      const ItemPrice price = LookupItemPrice(item, 20, {.currency = "EUR", .rate = 1100});
      note(bool(price.item), price.item->Name.str(), price.price, price.discount, price.cost, price.vatCode.str());
      const ItemAmounts amounts = GetItemAmounts(item, "", "");
      note(amounts.found, amounts.inStock, amounts.reserved, amounts.onPurchase);
    }
    for (const char *code : {"1001", "NONE"}) {
      const CustomerCredit credit = GetCustomerCredit(code);
      note(bool(credit.customer), credit.limit, credit.balance);
    }
    note(GetExchangeRate("EUR", {1, 6, 2026}), UserNameOf("SALES").str());
    for (const PickKind kind : {PickKind::numberSeries, PickKind::currencies, PickKind::contacts})
      for (const str255 &line : PickList(kind, {InvoiceVc::number, {1, 2, 2026}, "1001"})) note(line.str());
  }

  std::string subject_;
};

class Calls : public Journey {
protected:
  Calls() { makeDemo(); }
  void loggedIn(const std::function<void()> &step) {
    work({[&] { logIn("demo", "demo"); }, step});
  }
};
IN_BOTH_WAYS(Calls);

TEST_P(Calls, ThatReadAnswerTheSame) {
  const Answers here;
  loggedIn([&] {
    const Answers there;
    ASSERT_EQ(there.lines.size(), here.lines.size());
    for (std::size_t i = 0; i < here.lines.size(); i++) ASSERT_EQ(there.lines[i], here.lines[i]);
  });
  EXPECT_THAT(screen.dialogs.errors, testing::IsEmpty());
}

TEST_P(Calls, ThatStoreRunTheRules) {
  const int orders = CountRecords(OrderVc::number);
  loggedIn([&] {
    auto quotation = NewRecord<QTVc>();
    quotation->CustCode = "NONE";
    EXPECT_EQ(InsertRecord(quotation), -1);
    EXPECT_EQ(errorPosition.field, OffsetOf(&QTVc::CustCode));
    EXPECT_FALSE(quotation);
    quotation->CustCode = "1001", quotation->PayDeal = "30";
    AddRow(*quotation, {.RowKind = 1, .ArtCode = "TENT3", .Quant = 2});
    ASSERT_EQ(InsertRecord(quotation), 0);
    EXPECT_GT(quotation->SerNr, 0);

    EXPECT_TRUE(LockAndReadRecord(QTVc::number, quotation.id, quotation.buffer()));
    EXPECT_EQ(CreateRecordFrom(CreateFrom::orderFromQuotation, quotation.id), NoRecord);
    quotation.rows()[0].Quant = 3;
    EXPECT_EQ(UpdateRecord(quotation), 0); // also unlocks the quotation
    Record<OrderVc> order;
    ASSERT_TRUE(ReadRecordById(OrderVc::number, CreateRecordFrom(CreateFrom::orderFromQuotation, quotation.id),
                               order.buffer()));
    EXPECT_EQ(order.rows()[0].Quant, m4val(3));

    Record<UnitVc> unit(UnitVc{"MANY"});
    while (unit.rows().size_bytes() <= LargestRowData) AddRow(*unit, {});
    EXPECT_NE(InsertRecord(unit), 0) << "it is not stored without its rows either";

    LanguagesBlock languages[] = {{"NO"}, {"DK"}};
    EXPECT_EQ(StoreBlock(LanguagesBlock::number, languages, sizeof languages), 0);
    EXPECT_EQ(SettingsRows<LanguagesBlock>().size(), 2u);
  });
  EXPECT_EQ(screen.dialogs.errors.size(), 3u) << testing::PrintToString(screen.dialogs.errors);
  EXPECT_EQ(CountRecords(OrderVc::number), orders + 1);
  EXPECT_FALSE(Exists<UnitVc>("MANY"));
  EXPECT_EQ(SettingsRows<LanguagesBlock>().size(), 2u);
}

} // namespace

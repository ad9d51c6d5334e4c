// Older sections with a few fields of users, items and price lists. All other fields keep their values.
#include "database/records/imports.h"
#include "database/records/rules.h"
#include "exchange/codes.h"
#include "exchange/import/import.h"
#include "exchange/older/sections.h"
#include "exchange/sectionnames.h"
#include "exchange/text/fields.h"
#include "exchange/text/sentrecords.h"
#include "ledger/records/kept.h"
#include "ledger/users/users.h"
#include "registers/ItemVc.h"
#include "registers/PriceListVc.h"
#include "values/ItemKind.h"

// Finds the record whose code is in the first column, or makes a new one with that code. The caller reads on from the
// second column. If the code was cut off, the record is a new one: the shorter code may be that of another record.
template <class T, std::size_t Length> static Record<T> RecordOfLine(Str<Length> T::*field) {
  const RecordDesc &desc = DescribeRecord(T::number);
  const FieldDesc &described = desc.fields[static_cast<std::size_t>(desc.mainKey()->segments[0].field)];
  importFile.beginRecord();
  const str255 text = importFile.field();
  const bool fits = restoringBackup || TakesWholeText(described, text);
  if (!fits) importFile.noteUnread(described, text);
  Str<Length> code;
  Str2Field(&code, ftCode, Length, text);
  Record<T> record = fits ? Find<T>(code) : Record<T>();
  if (!record) record = NewRecord<T>();
  (*record).*field = code;
  return record;
}

// An imported file must not let anybody log in. So existing users keep their password and access group. If the company
// has users already, new users without a password are locked out until they get one.
void ReadUsers(IncomingRecords &incoming, std::string_view names) {
  const TextLine columns = ParseLine(DescribeRecord(UserVc::number), names);
  const bool peopleLogIn = CountRecords(UserVc::number) > 0;
  while (importFile.nextRecord()) {
    auto user = RecordOfLine(&UserVc::UserCode);
    if (user->UserCode.empty() || !incoming.hasOwnCode(UserVc::number, user.buffer())) continue;
    const UserVc before = *user;
    ReadColumns(importFile, columns, user.buffer());
    if (user)
      Keep(before, *user, &UserVc::Password, &UserVc::AccessGroup);
    else if (user->Password.empty() && peopleLogIn)
      LockOut(*user);
    else
      HashTypedPassword(*user);
    if (user || MayImportRecord(UserVc::number, user.buffer())) StoreRecord(user);
  }
}

// The file may have only some of the columns, such as new prices. Fields without a column keep their values.
void ReadItemLines(IncomingRecords &incoming) {
  const TextLine columns = ParseLine(DescribeRecord(ItemVc::number), itemLineColumns);
  const FieldDesc *type = DescribeRecord(ItemVc::number).find("ItemType");
  SentForm form(ItemVc::number);
  while (importFile.nextRecord()) {
    auto item = RecordOfLine(&ItemVc::Code);
    ReadColumns(
        importFile, std::span(columns).subspan(1), item.buffer(),
        [&](const TextColumn &, std::string_view mark) {
          if (mark != "1") return true;
          item->ItemType = ItemKind::madeOfComponents;
          importFile.filled.push_back(type);
          return true;
        },
        Missing::stays);
    TypeSentRecord(form, item.buffer(), SentFields(importFile));
    if (!incoming.accepts(ItemVc::number, item.buffer())) continue;
    StoreImportedRecord(ItemVc::number, item.buffer(), {.overwrite = true, .translateCodes = TranslatesCodes()});
    incoming.stored(ItemVc::number, item.buffer());
    ShowImported(item->Code);
  }
}

// An empty column does not change its field.
void ReadItemPrices(IncomingRecords &incoming) {
  const TextLine columns = ParseLine(DescribeRecord(ItemVc::number), "?Price - ?CostPrice ?ExtraCost");
  while (importFile.nextRecord()) {
    auto item = RecordOfLine(&ItemVc::Code);
    if (!incoming.hasOwnCode(ItemVc::number, item.buffer()) || !item) continue;
    ReadColumns(importFile, columns, item.buffer(),
                [](const TextColumn &, std::string_view text) { return text.empty(); });
    StoreRecord(item);
    ShowImported(item->Code);
  }
}

// In older versions, items had a second price. This section has the settings of those prices, which are price list 2
// now.
void ReadSecondPriceList() {
  if (!importFile.nextRecord()) return;
  auto list = Find<PriceListVc>("2");
  list->Code = "2";
  list->CurncyCode.clear();
  ReadColumns(importFile, ParseLine(DescribeRecord(PriceListVc::number), "Comment - Name InclVAT"), list.buffer());
  StoreRecord(list);
}

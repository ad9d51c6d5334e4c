// Imports users, items and price lists from files that older program versions wrote. These have only a few fields of
// each record. The other fields of existing records do not change.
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

// Returns the record whose code is in the first column, or a new record.
template <class T, std::size_t Length> static Record<T> RecordOfLine(Str<Length> T::*field) {
  const RecordDesc &desc = DescribeRecord(T::number);
  const FieldDesc &described = desc.fields[static_cast<std::size_t>(desc.mainKey()->segments[0].field)];
  importFile.beginRecord();
  const str255 text = importFile.field();
  const bool fits = restoringBackup || TakesWholeText(described, text);
  if (!fits) importFile.noteUnread(described, text);
  Str<Length> code;
  Str2Field(&code, ftCode, Length, text);
  // If the code was too long for its field, a record with the shortened code may be another one. So it is not used.
  Record<T> record = fits ? Find<T>(code) : Record<T>();
  if (!record) record = NewRecord<T>();
  (*record).*field = code;
  return record;
}

// Reads users, so that nobody gets access through a file: existing users keep their password and access group, and new
// users without a password cannot log in. In a company that had no users before, they can.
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

// Imports the name and the VAT setting (InclVAT) of price list 2. Older program versions had no such price list, but a
// second price in each item.
void ReadSecondPriceList() {
  if (!importFile.nextRecord()) return;
  auto list = Find<PriceListVc>("2");
  list->Code = "2";
  list->CurncyCode.clear();
  ReadColumns(importFile, ParseLine(DescribeRecord(PriceListVc::number), "Comment - Name InclVAT"), list.buffer());
  StoreRecord(list);
}

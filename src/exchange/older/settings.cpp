// Imports settings from files of older program versions. They have only some of the fields: the others do not change.
#include "blocks/CompanyBlock.h"
#include "blocks/LastNumbersBlock.h"
#include "blocks/ReminderTextBlock.h"
#include "exchange/import/import.h"
#include "exchange/older/sections.h"

// Reads a settings block from the file. `lines` names the fields on each line, such as "Name / Addr1 Addr2".
template <class T> static void ReadLinesInto(std::string_view lines) {
  const BlockDesc &desc = *FindBlockDesc(T::number);
  T block = Settings<T>();
  for (const TextLine &line : ParseColumns(lines, [&](std::string_view name) { return desc.find(name); }))
    if (importFile.nextLine())
      ReadColumns(importFile, line, &block, {}, line.size() == 1 ? Missing::isEmpty : Missing::stays);
  StoreSettings(block);
}

void ReadCompanyLine() { ReadLinesInto<CompanyBlock>("Name Addr1 Addr2 Addr3 Phone Fax OrgNr BankAccount PostGiro"); }

void ReadStartingNumbers() {
  ReadLinesInto<LastNumbersBlock>("PrefOrderNr / PrefShipmentNr / PrefInvoiceNr / PrefGoodsReceiptNr / PrefReceiptNr / "
                                  "LastInterestNr / PrefContractInvNr");
}

void ReadPurchaseNumbers() {
  ReadLinesInto<LastNumbersBlock>("Spare2 PrefSupplierPaymentNr PrefPurchaseInvNr Spare3 LastVECode LastPurchDate");
}

// Each line begins with the number of its text, from 0. Texts that are missing in the file become empty.
void ReadReminderTexts() {
  const TextLine texts = ColumnsOf(FindBlockDesc(ReminderTextBlock::number)->fields);
  ReminderTextBlock block{};
  while (importFile.nextRecord())
    if (const int place = TextToInt(importFile.field()); place >= 0 && place < std::ssize(texts))
      ReadColumns(importFile, std::span(texts).subspan(place, 1), &block);
  StoreSettings(block);
}

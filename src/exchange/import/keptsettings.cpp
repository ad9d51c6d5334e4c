#include "exchange/import/keptsettings.h"

#include "database/records/records.h"
#include "exchange/import/mentions.h"
#include "ledger/books/lockdates.h"
#include "messages/Import.h"
#include "modules/sales/vatcodes.h"

#include <algorithm>

namespace {

// A text file cannot set a lock date back, as the file may come from another company. Users can do so in a window.
void KeepLockDates(LockDatesBlock &dates) {
  const auto &stored = Settings<LockDatesBlock>();
  NameList kept;
  for (const auto date : datesThatMoveOn)
    if (dates.*date < stored.*date) {
      dates.*date = stored.*date;
      kept.add(DateToText(stored.*date));
    }
  if (!kept.empty()) TellLeftOut(msg::LockDatesKept, kept.text());
}

void KeepVatRates(OwnedHandle &data) {
  NameList kept;
  std::vector<VATCodesBlock> codes;
  for (VATCodesBlock code : HandleItems<VATCodesBlock>(data.get())) {
    if (ChangesApproved(code)) {
      const VATCodesBlock &stored = *FindSettings(&VATCodesBlock::VATCode, code.VATCode);
      for (const auto rate : {&VATCodesBlock::NetPrc, &VATCodesBlock::GrossPrc, &VATCodesBlock::ExtraPrc})
        code.*rate = stored.*rate;
      kept.add(code.VATCode);
    }
    codes.push_back(code);
  }
  for (const VATCodesBlock &stored : SettingsRows<VATCodesBlock>())
    if (!std::ranges::count(codes, stored.VATCode, &VATCodesBlock::VATCode) && HasApprovedDocuments(stored.VATCode)) {
      codes.push_back(stored);
      kept.add(stored.VATCode);
    }
  if (!kept.empty()) TellLeftOut(msg::VATRatesKept, kept.text());
  data = OwnedHandle(M4HandleFrom(codes.data(), static_cast<std::int32_t>(codes.size() * sizeof codes[0])));
}

} // namespace

void KeepWhatBooksStandOn(BlockNumber number, OwnedHandle &data) {
  if (number == LockDatesBlock::number) KeepLockDates(*static_cast<LockDatesBlock *>(M4HandleData(data.get())));
  if (number == VATCodesBlock::number) KeepVatRates(data);
}

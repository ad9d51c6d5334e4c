/*
 * Searches the four tables in a fixed order and stops at the first match, so an earlier entry
 * hides a later one that also fits.
 */
#include "exchange/text/layouts.h"

template <class Matches> static const RecordLayout *Find(Matches matches) {
  for (const auto layouts : {SalesLayouts(), PurchaseLayouts(), LedgerLayouts(), OtherLayouts()})
    for (const RecordLayout &layout : layouts)
      if (matches(layout)) return &layout;
  return nullptr;
}

const RecordLayout *FindLayout(Register number, int version) {
  const auto *found =
      Find([&](const RecordLayout &layout) { return layout.number == number && layout.version == version; });
  // A version without an entry is no error.
  return found ? found : CurrentLayout(number);
}

const RecordLayout *CurrentLayout(Register number) {
  return Find([&](const RecordLayout &layout) { return layout.number == number && layout.current; });
}

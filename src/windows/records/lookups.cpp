#include "windows/records/lookups.h"

#include "classes/ledger.h"
#include "classes/purchase.h"
#include "classes/sales.h"
#include "classes/stock.h"
#include "core/services.h"
#include "registers/ActivityVc.h"
#include "registers/AssetVc.h"
#include "registers/ContactVc.h"
#include "registers/CustVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"
#include "registers/PriceVc.h"
#include "registers/SupplierVc.h"
#include "windows/records/fields.h"
#include "windows/window/windowrecord.h"

#include <algorithm>

namespace {

struct Copied {
  int from, to; // places in the record that is found, and in the window's
};
template <class Found, class T> struct Copy : Copied {
  template <class From, class To> Copy(From Found::*from, To T::*to) : Copied{OffsetOf(from), OffsetOf(to)} {}
};

// What happens with a code that does not exist.
enum class Unknown { stays, beeps };

struct Lookup {
  int windowClass, code; // the place of the code
  Register in;
  std::vector<Copied> copied;
  Unknown unknown;
  int warning; // a text in the record that is found, which the user should know; -1 for none
};

template <class Found, class T, std::size_t Length>
Lookup Find(int windowClass, Str<Length> T::*code, std::initializer_list<Copy<Found, T>> copied,
            Unknown unknown = Unknown::stays, Str<60> Found::*warning = nullptr) {
  return {windowClass,   OffsetOf(code),
          Found::number, {copied.begin(), copied.end()},
          unknown,       warning ? OffsetOf(warning) : -1};
}

const std::vector<Lookup> &Lookups() {
  static const std::vector<Lookup> all = {
      Find<CustVc>(ActDClass, &ActivityVc::CustCode, {}, Unknown::beeps, &CustVc::WarnText),
      Find<CustVc>(ContactClass, &ContactVc::CustCode, {}, Unknown::beeps),
      Find<ItemVc>(PriceClass, &PriceVc::ArtCode, {{&ItemVc::Name, &PriceVc::ArtName}}),
      Find<ItemVc>(ItemSupplierClass, &ItemSupplierVc::ItemCode, {}, Unknown::beeps),
      Find<SupplierVc>(ItemSupplierClass, &ItemSupplierVc::VECode, {}, Unknown::beeps),
      Find<SupplierVc>(ATDClass, &AssetVc::VECode, {}, Unknown::beeps),
  };
  return all;
}

const FieldDesc *FieldIn(Register number, int offset) {
  const auto &fields = DescribeRecord(number).fields;
  const auto field = std::ranges::find(fields, offset, &FieldDesc::offset);
  return field == fields.end() ? nullptr : &*field;
}

// Between fields of the same kind, such as texts of different lengths.
void CopyValue(Register from, const void *record, int offset, Window window, int to) {
  const auto *source = static_cast<const std::byte *>(record) + offset;
  const FieldDesc *field = FieldIn(WindowRegister(window), to), *found = FieldIn(from, offset);
  if (!field || !found) return;
  str255 text;
  if (IsTextType(field->type)) text = Field2StrEx(source, ftText, found->length);
  CopyField(ValueAt(window, {.offset = to}), IsTextType(field->type) ? static_cast<const void *>(&text) : source,
            field->type, field->length);
  RedrawFieldAt(window, to);
}

} // namespace

void TakeOverNames(Window window, FieldRef changed) {
  for (const Lookup &lookup : Lookups()) {
    if (changed.isCell() || lookup.windowClass != WindowClassOf(window) || lookup.code != changed.offset) continue;
    const RecordBuffer record(lookup.in);
    const KeySegment &key = DescribeRecord(lookup.in).mainKey()->segments[0];
    const str255 code = Field2StrEx(ValueAt(window, changed), ftText, str255::capacity);
    CopyField(static_cast<std::byte *>(record.get()) + key.offset, &code, key.type, key.length);
    const bool found = !code.empty() && FindRecord(lookup.in, record.get(), 1, true);
    if (!found && !code.empty() && lookup.unknown == Unknown::beeps) desktop->machine.beep();
    if (!found) continue;
    for (const Copied &copied : lookup.copied) CopyValue(lookup.in, record.get(), copied.from, window, copied.to);
    if (lookup.warning < 0) continue;
    const str255 warning = Field2StrEx(static_cast<std::byte *>(record.get()) + lookup.warning, ftText, 60);
    if (!warning.empty()) ShowErrorMessage(0, warning);
  }
}

#include "windows/records/lookups.h"

#include "classes/ledger.h"
#include "classes/projects.h"
#include "classes/purchase.h"
#include "classes/sales.h"
#include "core/services.h"
#include "registers/ActivityVc.h"
#include "registers/AssetVc.h"
#include "registers/ContactVc.h"
#include "registers/CustVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"
#include "registers/ProjBudgetVc.h"
#include "registers/ProjectVc.h"
#include "registers/SupplierVc.h"
#include "windows/window/windowrecord.h"

namespace {

struct Code {
  int windowClass;
  FieldPlace place;
  Register in;
  bool tellsWarning = false; // shows the customer's WarnText
};

void LookUp(Window window, FieldRef typed, const Code &known) {
  const Register number = known.in;
  const str255 code = Field2StrEx(ValueAt(window, typed), ftText, str255::capacity);
  if (code.empty()) return;
  const RecordBuffer record(number);
  const KeySegment &key = DescribeRecord(number).mainKey()->segments[0];
  CopyField(static_cast<std::byte *>(record.get()) + key.offset, &code, key.type, key.length);
  if (!FindRecord(number, record.get(), 1, true)) return desktop->machine.beep();
  if (!known.tellsWarning) return;
  if (const auto &warning = static_cast<const CustVc *>(record.get())->WarnText; !warning.empty())
    ShowErrorMessage(0, warning);
}

} // namespace

void LookUpTypedCode(Window window, FieldRef typed) {
  static const Code codes[] = {
      {ActDClass, &ActivityVc::CustCode, CustVc::number, true},
      {ContactClass, &ContactVc::CustCode, CustVc::number},
      {ItemSupplierClass, &ItemSupplierVc::ItemCode, ItemVc::number},
      {ItemSupplierClass, &ItemSupplierVc::VECode, SupplierVc::number},
      {ATDClass, &AssetVc::VECode, SupplierVc::number},
      {ProjBudgetClass, &ProjBudgetVc::PRCode, ProjectVc::number},
      {ProjBudgetClass, &ProjBudgetVc::Row::ArtCode, ItemVc::number},
  };
  for (const Code &code : codes)
    if (code.windowClass == WindowClassOf(window) && code.place.holds(typed)) LookUp(window, typed, code);
}

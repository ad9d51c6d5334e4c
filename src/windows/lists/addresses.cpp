#include "windows/lists/addresses.h"

#include "classes/purchase.h"
#include "classes/sales.h"
#include "database/records/records.h"
#include "registers/ContactVc.h"
#include "registers/CustVc.h"
#include "registers/SupplierVc.h"
#include "windows/lists/lists.h"

namespace {

template <class T, class Name> std::string AddressOf(const T &record, Name T::*name) {
  std::string address;
  const auto add = [&](std::string_view line) { address.append(line) += '\r'; };
  add(record.*name);
  if (!record.Contact.empty()) add(record.Contact);
  for (const auto line : {&T::Addr1, &T::Addr2, &T::Addr3}) add(record.*line);
  add(" ");
  if constexpr (!std::is_same_v<T, CustVc>) add(record.Fax);
  return address;
}

template <class T, class Name> std::string AddressesOf(Window list, Name T::*name) {
  std::string addresses;
  for (const Recid id : CopyBrowseSelection(list)) {
    Record<T> record;
    if (ReadRecordById(T::number, id, record.buffer())) addresses += AddressOf(*record, name);
  }
  return addresses;
}

} // namespace

bool CanCopyAddresses(Window window) {
  const int windowClass = WindowClassOf(window);
  return windowClass == CustomerListClass || windowClass == SupplierListClass || windowClass == ContactListClass;
}

std::string SelectedAddresses(Window window) {
  switch (WindowClassOf(window)) {
  case CustomerListClass: return AddressesOf(window, &CustVc::Name);
  case SupplierListClass: return AddressesOf(window, &SupplierVc::Name);
  case ContactListClass: return AddressesOf(window, &ContactVc::CustName);
  default: return {};
  }
}

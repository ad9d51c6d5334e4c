// The fields that a contract copies from its customer, except the delivery address. As a contract runs for years, the
// job "Update contracts" copies them again. The contract remembers which of them the user has typed, as these stay.
#pragma once

#include "registers/ContractVc.h"

#include <tuple>

constexpr auto TermsOfCustomer() {
  using T = ContractVc;
  return std::tuple(&T::Addr0, &T::Addr1, &T::Addr2, &T::Addr3, &T::CustContact, &T::SalesKind, &T::CustCat, &T::VATNr,
                    &T::PayDeal, &T::CurncyCode, &T::LangCode, &T::PriceList, &T::InclVAT, &T::DiscCode, &T::Objects,
                    &T::SalesMan, &T::DelMode, &T::DelTerms);
}

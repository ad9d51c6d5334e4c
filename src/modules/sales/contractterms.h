// What a contract has from its customer, besides where the goods go. It runs for years, and "Update contracts" takes it anew.
// So a contract remembers which of it somebody has typed.
#pragma once

#include "registers/ContractVc.h"

#include <tuple>

constexpr auto TermsOfCustomer() {
  using T = ContractVc;
  return std::tuple(&T::Addr0, &T::Addr1, &T::Addr2, &T::Addr3, &T::CustContact, &T::SalesKind, &T::CustCat, &T::VATNr,
                    &T::PayDeal, &T::CurncyCode, &T::LangCode, &T::PriceList, &T::InclVAT, &T::DiscCode, &T::Objects,
                    &T::SalesMan, &T::DelMode, &T::DelTerms);
}

// Delivery addresses: documents have a name and three lines, customers only three lines. An address exists if one of
// its lines is filled in, as many have only a town or a pier.
#pragma once

#include "registers/CustVc.h"

#include <tuple>

template <class T> constexpr auto DeliveryLines() {
  if constexpr (requires { &T::DelAddr0; })
    return std::tuple(&T::DelAddr0, &T::DelAddr1, &T::DelAddr2, &T::DelAddr3);
  else
    return std::tuple(&T::ShipAddr0, &T::ShipAddr1, &T::ShipAddr2, &T::ShipAddr3);
}
template <class T> auto DeliveryAddress(T &document) {
  return std::apply([&](auto... lines) { return std::tie(document.*lines...); },
                    DeliveryLines<std::remove_const_t<T>>());
}
inline auto DeliveryAddress(const CustVc &customer) {
  return std::tie(customer.ShipAddr1, customer.ShipAddr2, customer.ShipAddr3);
}

template <class T> bool HasDeliveryAddress(const T &record) {
  return std::apply([](const auto &...lines) { return !(lines.empty() && ...); }, DeliveryAddress(record));
}

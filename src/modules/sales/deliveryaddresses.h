// Where goods are sent: a name and three lines on documents, the lines alone on customers. Any of the lines makes it an
// address, as many have but a town or a pier.
#pragma once

#include "registers/CustVc.h"

#include <tuple>

template <class T> auto DeliveryAddress(T &document) {
  if constexpr (requires { document.DelAddr0; })
    return std::tie(document.DelAddr0, document.DelAddr1, document.DelAddr2, document.DelAddr3);
  else
    return std::tie(document.ShipAddr0, document.ShipAddr1, document.ShipAddr2, document.ShipAddr3);
}
inline auto DeliveryAddress(const CustVc &customer) {
  return std::tie(customer.ShipAddr1, customer.ShipAddr2, customer.ShipAddr3);
}

template <class T> bool HasDeliveryAddress(const T &record) {
  return std::apply([](const auto &...lines) { return !(lines.empty() && ...); }, DeliveryAddress(record));
}

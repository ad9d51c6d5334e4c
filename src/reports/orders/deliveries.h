// Prints deliveries in full, with their rows, one after the other.
#pragma once

#include "registers/ShipVc.h"
#include "reports/table.h"

class WholeDeliveries {
public:
  explicit WholeDeliveries(Report &report); // prints the headings
  void add(const ShipVc &shipment);
  void total(); // prints the total quantities

private:
  Report &report_;
  Table heads_, rows_;
};

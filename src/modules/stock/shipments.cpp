// Shipments, which users know as deliveries.
#include "ledger/kept.h"
#include "ledger/newrecords.h"
#include "modules/stock/tables.h"
#include "registers/ShipVc.h"

namespace {

void BeginShipment(ShipVc &shipment) {
  shipment.ShipDate = Today();
  shipment.OrderNr = shipment.WaybillNr = -1;
  TakeNumberAway(shipment);
}

void KeepShipment(const ShipVc &stored, ShipVc &shipment) {
  Keep(stored, shipment, &ShipVc::PrintFlag);
  KeepSet(stored, shipment, &ShipVc::OKFlag);
}

} // namespace

std::span<const RegisterRules> ShipmentRules() {
  static const RegisterRules rules[] = {
      Rules<ShipVc>{.keep = KeepShipment, .defaults = BeginShipment, .resetDuplicate = CopyUnapproved},
  };
  return rules;
}

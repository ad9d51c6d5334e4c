// Shipments, which users know as deliveries.
#include "blocks/AutoActionBlock.h"
#include "ledger/actions.h"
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

void PrintApproved(Recid id) {
  if (Settings<AutoActionBlock>().PrintShipment == 1) RunRecordAction(RecordActions::printShipment, ShipVc::number, id);
}
void PrintNewShipment(ShipVc &shipment, Recid id) {
  if (shipment.OKFlag) PrintApproved(id);
}
void PrintChangedShipment(ShipVc &shipment, const ShipVc &stored, Recid id) {
  if (IsApprovedNow(shipment, &stored)) PrintApproved(id);
}

} // namespace

std::span<const RegisterRules> ShipmentRules() {
  static const RegisterRules rules[] = {
      Rules<ShipVc>{
          .keep = KeepShipment,
          .actionsAfterInsert = PrintNewShipment,
          .actionsAfterUpdate = PrintChangedShipment,
          .defaults = BeginShipment,
          .resetDuplicate = CopyUnapproved,
      },
  };
  return rules;
}

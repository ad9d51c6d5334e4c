// What a shipment costs the company: its goods, as the stock has valued them.
#pragma once

#include "ledger/books/posting.h"
#include "registers/ShipVc.h"

// Before the goods leave the stock. A recipe costs what its components do.
void SetShipmentRowCosts(ShipVc &shipment);
// From the stock to the cost of sales.
Posting PostingOf(const ShipVc &shipment);

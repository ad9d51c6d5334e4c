#pragma once

#include "registers/POVc.h"

// Name, address, terms and codes of the supplier go into the order, and the user is shown what to mind about him. False,
// and no change, when there is no such supplier.
bool CopySupplierToRecord(POVc &order);

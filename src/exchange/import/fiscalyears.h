#pragma once

#include "core/handle.h"

// Makes of the fiscal years of a file those of the company together with them.
void AddToFiscalYears(OwnedHandle &years);

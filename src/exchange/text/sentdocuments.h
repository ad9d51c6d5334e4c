// Payments that other programs send. What they leave out is worked out as the window does while somebody types. What they
// give stays.
#pragma once

#include "exchange/text/layouts.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/ReceiptVc.h"

void WorkOutUnsent(ReceiptVc &receipt, const SentFields &sent);
void WorkOutUnsent(CashInVc &cash, const SentFields &sent);
void WorkOutUnsent(CashOutVc &cash, const SentFields &sent);

// Sales documents that other programs send. What they leave out is worked out as the window does while somebody types:
// the customer brings his address and terms, an item its price, VAT code and account, a currency the rate of the day. What
// they give stays.
#pragma once

#include "exchange/text/layouts.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/QTVc.h"
#include "registers/ReceiptVc.h"

void WorkOutUnsent(QTVc &quotation, const SentFields &sent);
void WorkOutUnsent(OrderVc &order, const SentFields &sent);
void WorkOutUnsent(InvoiceVc &invoice, const SentFields &sent);
void WorkOutUnsent(ReceiptVc &receipt, const SentFields &sent);
void WorkOutUnsent(CashInVc &cash, const SentFields &sent);
void WorkOutUnsent(CashOutVc &cash, const SentFields &sent);

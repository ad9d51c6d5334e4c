// Sums up the rows of a record into the total fields of its header. Windows call SumRows when a row has changed,
// business rules call it before a record is stored.
//
//   SumRows(receipt);
//
// Rows that are struck out are ignored, and most sums stay blank until a row has an amount. CreditSum is negative: a
// balanced record has DebitSum + CreditSum = Difference = 0.
#pragma once

#include "registers/AccAmountVc.h"
#include "registers/BFVc.h"
#include "registers/CostBudgetVc.h"
#include "registers/ExpenseVc.h"
#include "registers/GoodsInVc.h"
#include "registers/OrderVc.h"
#include "registers/PaySlipVc.h"
#include "registers/PersPayVc.h"
#include "registers/PurchInvVc.h"
#include "registers/ReceiptVc.h"
#include "registers/RecipeVc.h"
#include "registers/SimulationVc.h"
#include "registers/SuppPayVc.h"
#include "registers/TimeBudgetVc.h"
#include "registers/TimeSheetVc.h"
#include "registers/TransactionVc.h"

// ---- ledger
void SumRows(TransactionVc &transaction);
void SumRows(SimulationVc &simulation);
void SumRows(AccAmountVc &amounts);
void SumRows(PaySlipVc &slip);
void SumRows(BFVc &distribution);
// ---- payments and expenses
void SumRows(ReceiptVc &receipt);
void SumRows(SuppPayVc &payment);
void SumRows(PersPayVc &payment);
void SumRows(ExpenseVc &expense);
// Like SumRows, but keeps the amount in home currency that the bank has reported (BankSum, BasePayVal), unless the rows
// or the exchange rate have changed. A calculated amount could differ from it by some cents.
void SumRowsAsTold(ReceiptVc &receipt, const ReceiptVc *stored);
void SumRowsAsTold(SuppPayVc &payment, const SuppPayVc *stored);
void SumRowsAsTold(PersPayVc &payment, const PersPayVc *stored);
// The exchange rate at which `amount` is worth `inHome`. Blank if no rate is needed: the amount is in home currency and
// equal to `inHome`.
m4val RateFrom(const m4val &inHome, const m4val &amount, std::string_view currency, int decimals);
// ---- stock
void SumRows(GoodsInVc &receipt);
void SumRows(RecipeVc &recipe);
// ---- projects
void SumRows(TimeBudgetVc &budget); // if FixedSum is set, BudgetSum was typed and is not changed
void SumRows(CostBudgetVc &budget);
void SumRows(TimeSheetVc &sheet);

// ---- purchases and orders
// The price of one unit in home currency and without VAT. Surcharges in percent are calculated from it.
m4val NetPriceOf(const GoodsInVc &receipt, const GoodsInVc::Row &row);
// Sum of the rows plus VAT, less the total of the invoice; 0 when they agree.
m4val PurchaseInvoiceDifference(const PurchInvVc &invoice);

bool IsPartlyDelivered(const OrderVc &order);

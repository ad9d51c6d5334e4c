// What the rows of a record sum up to, in the fields that its header has for that. Windows call these when a row has
// changed, rules before a store.
//
//   SumRows(receipt);
//
// Struck out rows do not count, and a sum stays blank until something counts. Credits are kept below zero: a balanced
// record has DebitSum + CreditSum = Difference = 0.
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

// ledger
void SumRows(TransactionVc &transaction);
void SumRows(SimulationVc &simulation);
void SumRows(AccAmountVc &amounts);
void SumRows(PaySlipVc &slip);
void SumRows(BFVc &distribution);
// sales and purchase
void SumRows(ReceiptVc &receipt);
void SumRows(SuppPayVc &payment);
void SumRows(PersPayVc &payment);
void SumRows(ExpenseVc &expense);
// The same before a store. The bank may have told what it made of an amount in another currency, which the rate is too
// coarse to give back. That stays, unless it belongs to other rows or to another rate.
void SumRowsAsTold(ReceiptVc &receipt, const ReceiptVc *stored);
void SumRowsAsTold(SuppPayVc &payment, const SuppPayVc *stored);
void SumRowsAsTold(PersPayVc &payment, const PersPayVc *stored);
// The rate by which an amount has become that much in home currency; blank where it is in home currency, and unchanged.
m4val RateFrom(const m4val &inHome, const m4val &amount, std::string_view currency, int decimals);
// stock
void SumRows(GoodsInVc &receipt);
void SumRows(RecipeVc &recipe);
// projects
void SumRows(TimeBudgetVc &budget); // a budget with FixedSum keeps the BudgetSum that was typed
void SumRows(CostBudgetVc &budget);
void SumRows(TimeSheetVc &sheet);

// Of one unit, in home currency and without VAT: what its surcharges are percentages of.
m4val NetPriceOf(const GoodsInVc &receipt, const GoodsInVc::Row &row);
// What the rows lack to make up the total with its VAT; 0 when they agree.
m4val PurchaseInvoiceDifference(const PurchInvVc &invoice);

bool IsPartlyDelivered(const OrderVc &order);

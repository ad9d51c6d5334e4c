/*
 * Recalculates the totals in the header of a record from its rows. The SumRows overloads start
 * from blank or 0 and don't adjust old totals, so a second call gives the same result. For
 * receipts and payments, the rows are summed in the payment's currency, converted at ExchRate, and
 * only then corrected by the bank fee. SumRowsAsTold has to be called while the header still holds
 * the amount from the bank, because it reads that amount before SumRows overwrites it.
 */
#include "ledger/money/rowsums.h"

#include "ledger/books/entries.h"
#include "ledger/money/amounts.h"
#include "values/ItemKind.h"
#include "values/PurchaseVATKind.h"

#include <algorithm>
#include <tuple>

namespace {

template <class T> void SumDebitAndCredit(T &record) {
  record.DebitSum = record.CreditSum = m4val::blank();
  for (const AccountEntry &entry : EntriesOf(record)) {
    // Blank entries are skipped, so a side without amounts keeps a blank sum.
    if (!entry.debit.isBlank()) record.DebitSum += entry.debit;
    if (!entry.credit.isBlank()) record.CreditSum -= entry.credit;
  }
  record.Difference = record.DebitSum + record.CreditSum;
}

// Sums up one column over the ordinary rows of a document (RowKind 1). Leaves out other rows, such as those for a cash
// discount, and rows that are struck out.
template <class T> m4val SumColumn(const T &record, m4val T::Row::*column) {
  m4val sum = m4val::blank();
  for (const auto &row : RowsOf(record))
    if (row.RowKind == 1 && !row.Excluded) sum += row.*column;
  return sum;
}

template <class T> void SumPayment(T &payment) {
  payment.CurPayVal = SumColumn(payment, &T::Row::Sum);
  // The fee comes on top of what is paid: rows worth 1000 in home currency and a fee of 5 give
  // 1005. For a receipt the fee is subtracted, which gives 995.
  payment.BasePayVal = MultiplyByRate(payment.CurPayVal, payment.ExchRate) + payment.BankFee;
}

// The two totals of a payment: the sum of its rows in the payment's currency, and the amount at the bank in home
// currency.
auto BankAmounts(ReceiptVc &receipt) { return std::tie(receipt.CurSum, receipt.BankSum); }
template <class T> auto BankAmounts(T &payment) { return std::tie(payment.CurPayVal, payment.BasePayVal); }

template <class T> void SumAsTold(T &payment, const T *stored) {
  // Both names are references into the payment. SumRows changes what they refer to, so the old
  // values are copied first, and the assignment at the end writes to the header.
  const auto [rows, atBank] = BankAmounts(payment);
  const m4val rowsTold = rows, told = atBank;
  SumRows(payment);
  // The calculated amount stands if there is no rate, if no amount was reported, or if the sum of
  // the rows has changed.
  if (payment.ExchRate.isZero() || told.isZero() || rowsTold != rows) return;
  if (stored) {
    T before = *stored;
    const m4val toldBefore = std::get<1>(BankAmounts(before));
    SumRows(before);
    // The reported amount is the stored one, but the calculation now gives another result, so the
    // rate or the fee has changed. Example: 995.03 was stored where 995.00 was calculated; a new
    // rate gives 1010.00, and 1010.00 is kept. Had the user also typed 1012.00, that would stay.
    if (told == toldBefore && atBank != std::get<1>(BankAmounts(before))) return;
  }
  atBank = told;
}

m4val Priced(const m4val &quantity, const m4val &price, const m4val &discount) {
  return M4ValMulDivDisc2(quantity, price, {}, discount);
}

} // namespace

void SumRows(TransactionVc &transaction) { SumDebitAndCredit(transaction); }
void SumRows(SimulationVc &simulation) { SumDebitAndCredit(simulation); }
void SumRows(AccAmountVc &amounts) { SumDebitAndCredit(amounts); }
void SumRows(PaySlipVc &slip) { SumDebitAndCredit(slip); }

void SumRows(BFVc &distribution) {
  distribution.Total = 0;
  for (const BFVc::Row &row : RowsOf(distribution)) distribution.Total += row.Weight;
}

// Doesn't use SumColumn, because receipts mark rows that are struck out with RowOff instead of
// Excluded.
void SumRows(ReceiptVc &receipt) {
  receipt.CurSum = m4val::blank();
  for (const ReceiptVc::Row &row : RowsOf(receipt))
    if (row.RowKind == 1 && !row.RowOff) receipt.CurSum += row.RecVal;
  receipt.BankSum = MultiplyByRate(receipt.CurSum, receipt.ExchRate) - receipt.BankFee;
}

void SumRows(SuppPayVc &payment) { SumPayment(payment); }
void SumRows(PersPayVc &payment) { SumPayment(payment); }

void SumRowsAsTold(ReceiptVc &receipt, const ReceiptVc *stored) { SumAsTold(receipt, stored); }
void SumRowsAsTold(SuppPayVc &payment, const SuppPayVc *stored) { SumAsTold(payment, stored); }
void SumRowsAsTold(PersPayVc &payment, const PersPayVc *stored) { SumAsTold(payment, stored); }

m4val RateFrom(const m4val &inHome, const m4val &amount, std::string_view currency, int decimals) {
  // The rate is for 100 units of the currency: 50 in home currency for an amount of 40 gives 5000
  // / 40 = 125. A rate of 100 becomes blank only if the currency is empty; a foreign currency
  // keeps it.
  const m4val rate = M4ValRound(M4ValTimes100(inHome) / amount, decimals);
  return currency.empty() && rate == 100 ? m4val::blank() : rate;
}

void SumRows(ExpenseVc &expense) {
  expense.TotalVal = SumColumn(expense, &ExpenseVc::Row::Sum);
  expense.TotalVATVal = SumColumn(expense, &ExpenseVc::Row::VATVal);
}

m4val NetPriceOf(const GoodsInVc &receipt, const GoodsInVc::Row &row) {
  return CalcCostPrice(
      {.item = row.ItemCode, .price = row.Price, .rate = receipt.ExchRate, .inclVat = receipt.InclVAT == 1});
}

void SumRows(GoodsInVc &receipt) {
  // The sums stay unrounded until all rows are added. Three rows with 0.004 each give 0.01, while
  // rounding each row would give 0.
  m4val quantity = m4val::blank(), value = quantity, extra1 = quantity, extra2 = quantity, extra3 = quantity;
  for (const GoodsInVc::Row &row : RowsOf(receipt)) {
    quantity += row.Qty;
    value += M4ValMulDivDisc(row.Qty, row.UnitCost, {}, {});
    extra1 += row.Qty * row.ExtraAmount;
    const m4val price = NetPriceOf(receipt, row);
    // Mind the order: AddOn2 goes into ExtraCost2, and AddOn1 into ExtraCost3.
    extra2 += row.Qty * EvalPercentText(price, row.AddOn2);
    extra3 += row.Qty * EvalPercentText(price, row.AddOn1);
  }
  receipt.TotQty = M4ValRound(quantity, 2);
  receipt.Total = value;
  receipt.ExtraCost1 = M4ValRound(extra1, 2);
  receipt.ExtraCost2 = M4ValRound(extra2, 2);
  receipt.ExtraCost3 = M4ValRound(extra3, 2);
}

void SumRows(RecipeVc &recipe) {
  recipe.UseSum = recipe.MakeSum = 0;
  for (const RecipeVc::Row &row : RowsOf(recipe)) {
    recipe.UseSum += row.UnitCost * row.UseQty;
    recipe.MakeSum += row.UnitCost * row.MakeQty;
    // Example: a UnitCost of 4, a UseQty of 3 and an ExtraCost of 5 add 17 to UseSum.
    if (!row.UseQty.isZero()) recipe.UseSum += row.ExtraCost; // once for each production, not for each unit
  }
}

void SumRows(TimeBudgetVc &budget) {
  // Summed in a local variable, so that a fixed BudgetSum is not touched. InvoiceableSum is
  // recalculated in both cases.
  m4val planned = m4val::blank();
  budget.InvoiceableSum = m4val::blank();
  for (const TimeBudgetVc::Row &row : RowsOf(budget)) {
    planned += Priced(row.BudgetQty, row.UnitPrice, budget.DiscountPct);
    budget.InvoiceableSum += Priced(row.InvQty, row.UnitPrice, budget.DiscountPct);
  }
  if (!budget.FixedSum) budget.BudgetSum = planned;
}

void SumRows(CostBudgetVc &budget) {
  m4val planned = m4val::blank();
  budget.InvoiceableSum = m4val::blank();
  for (const CostBudgetVc::Row &row : RowsOf(budget)) {
    const m4val price = Priced(row.BudgetQty, row.UnitPrice, budget.DiscountPct);
    // The markup is added after the discount: 10 units at 20 less 10 percent are 180, and a markup
    // of 5 percent makes 189.
    planned += row.MarkupPct.isBlank() ? price : AddPercent(price, row.MarkupPct);
    budget.InvoiceableSum += row.RegSum;
  }
  if (!budget.FixedSum) budget.BudgetSum = planned;
}

void SumRows(TimeSheetVc &sheet) {
  sheet.TimeQty = sheet.OtherQty = m4val::blank();
  for (const TimeSheetVc::Row &row : RowsOf(sheet))
    if (row.RowKind == 1 && !row.RemoveFlag)
      (row.PriceKind == ItemKind::time ? sheet.TimeQty : sheet.OtherQty) += row.Qty;
}

m4val PurchaseInvoiceDifference(const PurchInvVc &invoice) {
  // With reverse charge the supplier bills no VAT, so none is expected in InvTotal. Otherwise
  // VATVal comes before CalcVATVal, even if it is 0; only a blank one is replaced. Example: rows
  // of 200, VAT of 50 and an InvTotal of 249 give 1.
  const m4val vat = invoice.VATKind == PurchaseVATKind::reverseCharge ? m4val(0)
                    : invoice.VATVal.isBlank()                        ? invoice.CalcVATVal
                                                                      : invoice.VATVal;
  return SumColumn(invoice, &PurchInvVc::Row::Sum) + vat - invoice.InvTotal;
}

bool IsPartlyDelivered(const OrderVc &order) {
  // One row with a ShipQty above 0 is enough. Ordered quantities are not compared.
  return std::ranges::any_of(RowsOf(order), [](const OrderVc::Row &row) { return row.ShipQty > 0; });
}

#include "modules/sales/setoff.h"

#include "ledger/money/amounts.h"
#include "ledger/money/homecurrency.h"
#include "modules/sales/receipts.h"
#include "modules/sales/receivables.h"
#include "registers/OpenInvVc.h"

#include <algorithm>
#include <deque>
#include <map>

namespace {

using Row = ReceiptVc::Row;
using Part = PaymentOfInvoice;

bool IsPayment(const Row &row) { return Counts(row) && row.RowKind == ReceiptRow::payment; }

// The money that a customer has paid for one invoice, or on account (for no invoice yet), in parts with their dates.
// `paying_` has the parts that pay the invoice, `left_` what was paid too much.
class MoneyThere {
public:
  explicit MoneyThere(const m4val &owed = 0) : owed_(owed) {}

  void add(const Part &part) {
    if (part.amount.isNegative()) return void(take(-part.amount));
    const m4val pays = std::max(M4ValMin(part.amount, owed_), m4val());
    if (!pays.isZero()) paying_.push_back({part.day, pays});
    if (part.amount > pays) left_.push_back({part.day, part.amount - pays});
    owed_ -= pays;
  }

  // Frees an amount of the customer's payments, for use on another invoice. Overpaid parts go first.
  std::vector<Part> take(m4val amount) {
    std::vector<Part> taken;
    while (amount > 0 && !(left_.empty() && paying_.empty())) {
      const bool isLeft = !left_.empty();
      Part &part = isLeft ? left_.front() : paying_.back();
      taken.push_back({part.day, M4ValMin(amount, part.amount)});
      amount -= taken.back().amount;
      part.amount -= taken.back().amount;
      if (!isLeft) owed_ += taken.back().amount;
      if (part.amount.isZero()) isLeft ? left_.pop_front() : paying_.pop_back();
    }
    return taken;
  }

private:
  m4val owed_;
  std::deque<Part> paying_, left_;
};

// The money that was paid for the invoice of the row. If the row names no invoice, the customer's money on account.
MoneyThere MoneyBehind(const ReceiptVc &receipt, const Row &row) {
  const auto invoice = row.InvNr == NoInvoice ? Record<InvoiceVc>() : Find<InvoiceVc>(row.InvNr);
  std::vector<Part> parts = invoice ? PaymentsOf(*invoice) : PaymentsOnAccount(row.CustCode, receipt.CurncyCode);
  if (invoice && IsCreditNote(*invoice)) parts.push_back({invoice->InvDate, invoice->Total});
  if (invoice && invoice->InvType != InvoiceKind::cash)
    for (const Settlement &one : SettlementsOf(*invoice))
      if (!one.isReceipt) parts.push_back({one.date, one.amount});
  std::ranges::stable_sort(parts, {}, &Part::day);

  m4val owed = OpenAmountOf(row.InvNr);
  for (const Part &part : parts) owed += part.amount;
  MoneyThere money(invoice ? owed : m4val());
  for (const Part &part : parts) money.add(part);
  return money;
}

} // namespace

MoneyHere MoneyForOverdue(std::string_view customer) {
  const auto codeOf = [](std::string_view currency) { return std::string(IsForeign(currency) ? currency : ""); };
  std::map<std::string, m4val> owed; // by currency
  bool isHere = false;
  for (const auto &open : Walk(OpenInvVc::By::CustCode, Str<20>(customer))) {
    isHere |= open->OpenVal.isNegative();
    if (open->OpenVal.isNegative() || open->DueDate < Today()) owed[codeOf(open->CurncyCode)] += open->OpenVal;
  }
  for (const MoneyOnAccount &money : MoneyOnAccountOf(customer)) {
    isHere |= money.amount > 0;
    owed[codeOf(money.currency)] -= money.amount;
  }
  if (!isHere) return MoneyHere::none;
  m4val sum;
  for (const auto &[currency, amount] : owed) sum += MultiplyByRate(amount, GetExchangeRate(currency, Today()));
  return sum > 0 ? MoneyHere::some : MoneyHere::all;
}

bool OnlyMovesMoney(const ReceiptVc &receipt) {
  m4val sum;
  bool hasMoney = false;
  for (const Row &row : RowsOf(receipt)) {
    if (!IsPayment(row)) continue;
    sum += row.RecVal;
    hasMoney |= !row.RecVal.isZero();
  }
  return hasMoney && sum.isZero();
}

std::vector<tLongDate> DaysOfMoney(const ReceiptVc &receipt) {
  const auto rows = RowsOf(receipt);
  std::vector<tLongDate> days(rows.size(), receipt.TransDate);
  if (!OnlyMovesMoney(receipt)) return days;

  std::map<std::pair<std::int32_t, std::string>, MoneyThere> sources;
  std::vector<Part> taken;
  for (const Row &row : rows) {
    if (!IsPayment(row) || !row.RecVal.isNegative()) continue;
    const std::pair source(row.InvNr, row.CustCode.str());
    if (!sources.contains(source)) sources.emplace(source, MoneyBehind(receipt, row));
    std::ranges::copy(sources.at(source).take(-row.RecVal), std::back_inserter(taken));
  }
  std::ranges::stable_sort(taken, {}, &Part::day);
  MoneyThere moved;
  for (const Part &part : taken) moved.add(part);
  for (std::size_t i = 0; i < rows.size(); i++) {
    if (!IsPayment(rows[i]) || rows[i].RecVal <= 0) continue;
    if (const auto parts = moved.take(rows[i].RecVal); !parts.empty()) days[i] = parts.back().day;
  }
  return days;
}

#include "modules/sales/credit.h"

#include "blocks/CreditLimitBlock.h"
#include "ledger/money/amounts.h"
#include "messages/Sales.h"
#include "modules/sales/door.h"
#include "modules/sales/openinvoices.h"
#include "modules/sales/orders.h"
#include "modules/sales/receivables.h"

namespace {

CustomerCredit CreditOf(std::string_view code) {
  const auto customer = Find<CustVc>(code);
  if (!customer) return {};
  const auto other = customer->InvCustCode.empty() ? Record<CustVc>() : Find<CustVc>(customer->InvCustCode);
  const CustVc &payer = other ? *other : *customer;
  m4val balance = CustomerOpenBalance(payer.Code).open;
  for (const MoneyOnAccount &money : MoneyOnAccountOf(payer.Code)) balance -= money.home;
  return {customer, payer.CreditLimit, balance};
}

struct CreditRequest {
  static constexpr auto code = RequestCode::businessCall;
  static constexpr auto subCommand = BusinessCall::customerCredit;
  CustomerCredit credit; // the client sends only the customer's code

  void body(auto &wire) { wire(credit.customer); }
  void reply(auto &wire) {
    wire(credit.customer, credit.limit, credit.balance);
    // Marks the customer as found: the server has sent his record, but not its id.
    if (!credit.customer && !credit.customer->Code.empty()) credit.customer.id = 0;
  }
  void serve() { credit = CreditOf(credit.customer->Code); }
};

} // namespace

CustomerCredit GetCustomerCredit(std::string_view customer) {
  CreditRequest call;
  call.credit.customer->Code = customer;
  return Performed(std::move(call)).credit;
}

bool ShipmentCreditLimitCheck(const OrderVc &order) {
  if (!Settings<CreditLimitBlock>().CreditLimitOnShip) return true;
  CustomerCredit credit = GetCustomerCredit(order.CustCode);
  credit.balance += MultiplyByRate(OrderOpenValue(order), order.ExchRate);
  if (!credit.isExceeded()) return true;
  ShowLangMessage(msg::OverCreditLimit);
  return false;
}

std::span<const Request> CreditRequests() {
  static constexpr Request requests[] = {RequestOf<CreditRequest>};
  return requests;
}

// The record actions that show the status of an order, an invoice or a customer. They do not change the record.
#include "ledger/records/actions.h"
#include "classes/reports.h"
#include "database/records/session.h"
#include "registers/ContractVc.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/UserReportVc.h"
#include "reports/onscreen.h"
#include "reports/sales/door.h"
#include "windows/jobs/specifications.h"

namespace {

ActionResult ShowOfNumber(std::int16_t report, std::int32_t number) {
  return ShowOnScreen({.rn = report, .SerFrom = number, .SerTo = number});
}

// Opens a report on the customer: what he has bought, his latest invoices, and what he owes.
ActionResult ShowCustomerStatus(std::string_view customer) {
  RcVc spec = {.rn = 66};
  InitReportSpec(spec, CustPSRClass);
  spec.Opt31 = 0; // 0: shows the customer even if he has no open invoices
  spec.SelText1 = customer;
  if (const auto own = Find<UserReportVc>(CurrentSession().user)) {
    const auto count = [](const m4val &many) {
      return static_cast<std::int16_t>(std::clamp(M4ValToInt(many), 0, INT16_MAX));
    };
    spec.rn = 170;
    spec.Opt11 = own->InvList ? count(own->InvCount) : 0;
    spec.Opt12 = own->InvFlag;
    spec.Opt14 = count(own->ActCount);
    spec.Opt15 = own->ActOpen;
    spec.Opt16 = own->ActList;
  }
  return ShowOnScreen(spec);
}

template <class T> Action<T> Showing(int number, ActionResult (*show)(T &record, Recid)) {
  return {.number = number, .run = show, .whileEdited = Edited::runs};
}

} // namespace

std::span<const RecordAction> StatusActions() {
  using namespace RecordActions;
  static const RecordAction actions[] = {
      Showing<OrderVc>(reportOrder, [](OrderVc &order, Recid) { return ShowOfNumber(110, order.SerNr); }),
      Showing<InvoiceVc>(reportInvoice, [](InvoiceVc &invoice, Recid) { return ShowOfNumber(126, invoice.SerNr); }),
      Showing<CustVc>(reportCustomer, [](CustVc &customer, Recid) { return ShowCustomerStatus(customer.Code); }),
      Showing<ContractVc>(reportCustomer,
                          [](ContractVc &contract, Recid) { return ShowCustomerStatus(contract.CustCode); }),
  };
  return actions;
}

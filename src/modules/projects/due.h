// What a project has to invoice: work and costs, fixed prices whose milestone has passed, and goods that were
// delivered. DueOf() stores nothing, so the invoicing job and its preview both use it.
#pragma once

#include "modules/projects/budgets.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"

#include <span>
#include <vector>

// One thing to invoice: work, a fixed price, or a row of an order.
struct Due {
  enum Part { time, other, goods } part;
  // In the customer's currency for fixed prices and goods, otherwise in home currency. Zero for work
  // that a fixed price covers.
  m4val amount;
  m4val margin;          // in home currency, without VAT; for a fixed price, minus the cost of its work
  Recid work = NoRecord; // the project transaction, if it is work
  bool isCost = false;   // bought for the project: `amount` is without VAT, even if the customer's prices include it
  int budgetRow = -1;    // the place in the budget if `amount` is a fixed price
  std::int32_t order = -1;
  int orderRow = -1;

  // Details for an invoice row that shows only this entry.
  bool wantsOwnRow = false;
  Str<20> item;
  Str<5> person;
  Str<60> text;
  m4val quantity, price, discount;
};

bool HasSomethingToInvoice(std::span<const Due> sources); // sources without an amount make no invoice

// Whether the work can be invoiced: its date, its InvDate and its milestone are not later than `cutOff`. Without
// `cutOff`, only the milestone counts, which must not be later than today.
bool IsDue(const ProjTransVc &work, const ProjBudgetVc &budget, const tLongDate &cutOff);

// Whether these are hours without a price. A price of 0 is a price, and hours that a fixed price covers need none.
bool LacksPrice(const ProjTransVc &work, const ProjBudgetVc &budget);

// False if the project is excluded from invoicing (NoInvoicing), or its InvFromDate has not come yet.
bool IsInvoicedToday(const ProjectVc &project);

// Work may be done after its fixed price was invoiced. It is marked with the number of that invoice, as there
// will be no other one for it.
void JoinEarlierInvoices(const ProjectVc &project, const tLongDate &cutOff);

// Everything to invoice, in the order of the invoice: hours, other work, goods. `day` is the invoice date. With
// `isEdited`, records that a user is editing are left out, as the user's window would store them again as not invoiced.
// `isEdited` is set to true if there are any.
std::vector<Due> DueOf(const ProjectVc &project, const tLongDate &cutOff, const tLongDate &day,
                       bool *isEdited = nullptr);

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
  // The price less the cost, in home currency without VAT. For a fixed price, `margin` is only the cost at first, as a
  // negative amount: ProjectInvoice adds the price when it makes the invoice row.
  m4val margin;
  Recid work = NoRecord; // the project transaction to invoice, if there is one
  bool isCost = false;   // bought for the project; then `amount` is always without VAT
  int budgetRow = -1;    // the index of the budget row if `amount` is a fixed price
  std::int32_t order = -1;
  int orderRow = -1;

  // Details for the invoice. If one invoice row adds up several entries, it shows only some of these details.
  bool wantsOwnRow = false;
  Str<20> item;
  Str<5> person;
  Str<60> text;
  m4val quantity, price, discount;
};

bool HasSomethingToInvoice(std::span<const Due> sources); // false if all amounts are 0

// Whether the work can be invoiced: its date, its InvDate and its milestone are not later than `cutOff`. Without
// `cutOff`, only the milestone counts, which must not be later than today.
bool IsDue(const ProjTransVc &work, const ProjBudgetVc &budget, const tLongDate &cutOff);

// Whether the work is hours that cannot be invoiced because they have no price yet. A price of 0 is a price. Hours that
// a fixed price covers need none.
bool LacksPrice(const ProjTransVc &work, const ProjBudgetVc &budget);

// False if the project is excluded from invoicing (NoInvoicing), or its InvFromDate has not come yet.
bool IsInvoicedToday(const ProjectVc &project);

// Work may be entered after the fixed price that covers it was invoiced. Marks such work as invoiced, with the number
// of that invoice.
void JoinEarlierInvoices(const ProjectVc &project, const tLongDate &cutOff);

// Returns everything to invoice: hours, other work, then goods. `day` is the invoice date. With `isEdited`, leaves out
// records that a user is editing, and sets `isEdited` to true if anything to invoice was left out.
std::vector<Due> DueOf(const ProjectVc &project, const tLongDate &cutOff, const tLongDate &day,
                       bool *isEdited = nullptr);

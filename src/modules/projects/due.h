// What a project has to invoice: work and costs, fixed prices whose milestone has passed, and goods that were delivered.
// Finding that out changes nothing, so the preview and the job ask the same question.
#pragma once

#include "modules/projects/budgets.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"

#include <span>
#include <vector>

// One source of an invoice.
struct Due {
  enum Part { time, other, goods } part;
  // Fixed prices and goods: in the currency of the customer, else in home currency. Zero for work under a fixed price.
  m4val amount;
  m4val margin;          // in home currency, without VAT; of a fixed price only what its work has cost, below zero
  Recid work = NoRecord; // the transaction, if it is one
  bool isCost = false;   // bought, and sold on: the amount is without VAT whatever the prices of the customer are
  int budgetRow = -1;    // the fixed price that the amount is
  std::int32_t order = -1;
  int orderRow = -1;

  // What a row of its own would show.
  bool wantsOwnRow = false;
  Str<20> item;
  Str<5> person;
  Str<60> text;
  m4val quantity, price, discount;
};

bool HasSomethingToInvoice(std::span<const Due> sources); // sources without an amount make no invoice

// The day of the work, the day before which it is held back, and its milestone have come. Without a cut-off day only
// the milestone counts, which must not lie after today.
bool IsDue(const ProjTransVc &work, const ProjBudgetVc &budget, const tLongDate &cutOff);

// Nobody has said yet what they are sold for. Work at a fixed price needs none, and a price of 0 is one.
bool LacksPrice(const ProjTransVc &work, const ProjBudgetVc &budget);

// Unless it is left out of the invoicing, or waits for its first day.
bool IsInvoicedToday(const ProjectVc &project);

// Work that was done after its fixed price was billed joins that invoice, so that nobody waits for another one.
void JoinEarlierInvoices(const ProjectVc &project, const tLongDate &cutOff);

// In the order of the invoice of that day: hours, other work, goods. With `isEdited` it leaves out what somebody is editing,
// and tells whether there is any: that window would store it again as not invoiced.
std::vector<Due> DueOf(const ProjectVc &project, const tLongDate &cutOff, const tLongDate &day,
                       bool *isEdited = nullptr);

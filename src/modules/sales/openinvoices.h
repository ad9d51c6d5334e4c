// What customers still have to pay: an open item (OpenInvVc) for each invoice, from its approval until nothing is left
// to pay.
//
// An approved invoice adds its total. Credit notes and receipts lower the open amount. If a customer has paid too much,
// the open amount is below 0.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "registers/InvoiceVc.h"
#include "registers/OpenInvVc.h"

// Adds a newly approved invoice to the open invoices. A credit note lowers the open amount of the invoice in CredInv
// instead. If it credits no invoice, it gets an open amount below 0. SerNr and PayDate must be set.
void EnterOpenInvoice(const InvoiceVc &invoice);

// Adds `amount` to the open amount, in the invoice's currency. A payment is an amount below 0. `rate` is the exchange
// rate for the value in home currency. Does nothing if there is no such invoice.
void ChangeOpenInvoice(std::int32_t invoice, const m4val &amount, const m4val &rate);

void MoveDueDate(const InvoiceVc &invoice); // sets the due date to PayDate, if the invoice is still open

// The receivables account for a category of customers. Defaults to the account in the settings.
Str<10> ReceivablesAccount(std::string_view customerCategory);

// In home currency, blank when the customer owes nothing.
struct CustomerBalance {
  m4val open = m4val::blank();
  m4val overdue = m4val::blank(); // the part that was due before today
};
CustomerBalance CustomerOpenBalance(std::string_view customer);

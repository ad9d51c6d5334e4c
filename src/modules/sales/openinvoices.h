// What customers still have to pay: a record for each invoice, from its approval until nothing of it is open.
//
// Invoices are entered, credit notes and receipts take from them. A customer who has paid too much has an open amount
// below zero.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "registers/InvoiceVc.h"
#include "registers/OpenInvVc.h"

// Once for each invoice, when it is approved: with its number, PayDate and, for a credit note, CredInv. A credit note
// takes from the invoice that it credits, or stands for itself when there is none. Cash invoices are paid already.
void EnterOpenInvoice(const InvoiceVc &invoice);

// Adds to what is open, in the invoice's currency; a payment is an amount below zero. The rate is that of the document.
// Nothing happens when there is no such invoice.
void ChangeOpenInvoice(std::int32_t invoice, const m4val &amount, const m4val &rate);

void MoveDueDate(const InvoiceVc &invoice); // to its PayDate, if it is still open

// The account on which customers of a category owe, by default that of the settings.
Str<10> ReceivablesAccount(std::string_view customerCategory);

// In home currency, blank when the customer owes nothing.
struct CustomerBalance {
  m4val open = m4val::blank();
  m4val overdue = m4val::blank(); // the part that was due before today
};
CustomerBalance CustomerOpenBalance(std::string_view customer);
